import { readText } from "../../base/reading";

/** What a terminal is for. Everything here is a question about the tag alone. */
export const TERMINAL_TAGS = [
  "kasir",
  "dapur",
  "view_pelanggan",
  "view_queue",
  "full_access",
] as const;
export type TerminalTag = (typeof TERMINAL_TAGS)[number];

/** Devices that may open every screen, and so may have a shift to open first. */
export const FULL_FEATURE_TAGS: readonly TerminalTag[] = ["kasir", "dapur", "full_access"];

/** Devices that only show something. */
export const VIEW_TAGS: readonly TerminalTag[] = ["view_pelanggan", "view_queue"];

/** The tag that a text from the backend stands for, or null. */
export function parseTerminalTag(value: unknown): TerminalTag | null {
  const text = readText(value).trim().toLowerCase();
  return TERMINAL_TAGS.find((tag) => tag === text) ?? null;
}

export const parseDeviceRole = parseTerminalTag;

/** As `parseTerminalTag`, and understands DISPLAY, the former name of a customer display. */
export function normalizeTag(value: unknown): TerminalTag | null {
  const text = readText(value).trim().toUpperCase();
  return text === "DISPLAY" ? "view_pelanggan" : parseTerminalTag(value);
}

export function resolveTerminalTag(value: unknown): TerminalTag {
  return parseTerminalTag(value) ?? "full_access";
}

export function isViewOnlyTag(tag: string): boolean {
  return VIEW_TAGS.some((viewTag) => viewTag === tag);
}

export function deviceRoleForTag(tag: string): TerminalTag {
  return isViewOnlyTag(tag) ? "view_pelanggan" : "full_access";
}

type HomeRoute = "Dashboard" | "Kitchen" | "CustomerDisplay" | "QueueView";

export function homeRouteFor(tag: unknown): HomeRoute {
  switch (normalizeTag(tag)) {
    case "dapur":
      return "Kitchen";
    case "view_pelanggan":
      return "CustomerDisplay";
    case "view_queue":
      return "QueueView";
    default:
      return "Dashboard";
  }
}

/** The routes that a device may open; null for no limit. */
export function allowedRoutesFor(tag: unknown): Set<string> | null {
  const known = normalizeTag(tag);
  if (known === null) return new Set();
  return isViewOnlyTag(known) ? new Set([homeRouteFor(known)]) : null;
}

import { readText } from "../../base/reading";

/** What a terminal is used for: till, kitchen, customer display, queue board, or everything. */
export const TERMINAL_TAGS = [
  "kasir",
  "dapur",
  "view_pelanggan",
  "view_queue",
  "full_access",
] as const;
export type TerminalTag = (typeof TERMINAL_TAGS)[number];

/**
 * Tags of terminals that may open every screen. On these terminals, the app starts with the shift
 * screen if a shift must be opened first.
 */
export const FULL_FEATURE_TAGS: readonly TerminalTag[] = ["kasir", "dapur", "full_access"];

/** Terminals that only show something: customer displays and queue boards. */
export const VIEW_TAGS: readonly TerminalTag[] = ["view_pelanggan", "view_queue"];

/** Reads a tag from the backend; null if the app doesn't know it. */
export function parseTerminalTag(value: unknown): TerminalTag | null {
  const text = readText(value).trim().toLowerCase();
  return TERMINAL_TAGS.find((tag) => tag === text) ?? null;
}

export const parseDeviceRole = parseTerminalTag;

/** Like `parseTerminalTag`, but also accepts "DISPLAY", the former name of a customer display. */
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

/**
 * Returns the screens that a terminal with this tag may open while a user is signed in. null if it
 * may open all; an empty set if the app doesn't know the tag.
 */
export function allowedRoutesFor(tag: unknown): Set<string> | null {
  const normalized = normalizeTag(tag);
  if (normalized === null) return new Set();
  return isViewOnlyTag(normalized) ? new Set([homeRouteFor(normalized)]) : null;
}

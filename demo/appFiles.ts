import { readFile } from "node:fs/promises";
import path from "node:path";
import type { BuildSettings } from "../src/platform/buildSettings.types";
import type { ApiRequest, Reply } from "./http";

const CONTENT_TYPES: Record<string, string> = {
  ".css": "text/css; charset=utf-8",
  ".html": "text/html; charset=utf-8",
  ".ico": "image/x-icon",
  ".jpg": "image/jpeg",
  ".js": "text/javascript; charset=utf-8",
  ".json": "application/json; charset=utf-8",
  ".map": "application/json; charset=utf-8",
  ".mp3": "audio/mpeg",
  ".otf": "font/otf",
  ".png": "image/png",
  ".svg": "image/svg+xml",
  ".ttf": "font/ttf",
  ".wasm": "application/wasm",
  ".wav": "audio/wav",
  ".webp": "image/webp",
  ".woff2": "font/woff2",
};

/** The app's code asks for data; a file name, or an address that is opened, means the app itself. */
export function asksForApp({ method, path: address, headers }: ApiRequest): boolean {
  if (method !== "GET") return false;
  const isFile = path.extname(address) !== "";
  return address === "" || isFile || headers.accept?.includes("text/html") === true;
}

/** The page talks to the address that it was opened with, which may be another name of this one. */
export function settingsFor({ headers }: ApiRequest): Partial<BuildSettings> {
  const address = `http://${headers.host}`;
  if (!URL.canParse(address)) return {};
  const { origin } = new URL(address);
  return { apiBaseUrl: origin, printerUrl: `${origin}/demo/printer` };
}

/**
 * What the built web app has at an address; undefined when there is no such file. The app itself
 * knows its screens' addresses, so each of those gets its page.
 */
export async function readApp(
  folder: string,
  address: string,
  settings: Partial<BuildSettings>,
): Promise<Reply | undefined> {
  if (path.extname(address) && address !== "index.html") return readFrom(folder, address);
  const page = await readFrom(folder, "index.html");
  return page && { ...page, body: withSettings(String(page.body), settings) };
}

async function readFrom(folder: string, address: string): Promise<Reply | undefined> {
  try {
    const root = path.resolve(folder);
    const file = path.join(root, decodeURIComponent(address));
    if (!file.startsWith(root + path.sep)) return undefined;
    const type = CONTENT_TYPES[path.extname(file)] ?? "application/octet-stream";
    return { status: 200, type, body: await readFile(file) };
  } catch {
    return undefined;
  }
}

/** Puts the settings where the app looks for them when it starts. */
function withSettings(page: string, settings: Partial<BuildSettings>): string {
  // With "<" written as an escape, no value can end the script.
  const json = JSON.stringify(settings).replaceAll("<", "\\u003c");
  const script = `<script>globalThis.tamboruSettings = ${json}</script>`;
  return page.replace(/(?=<script|$)/, () => script);
}

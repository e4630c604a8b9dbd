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

/**
 * Whether the request looks like one for the web app: for one of its files, or for a page that is
 * opened in the browser. Check the API's routes first, because a browser can open those, too.
 */
export function isForWebApp({ method, path: address, headers }: ApiRequest): boolean {
  if (method !== "GET") return false;
  const isFile = path.extname(address) !== "";
  return address === "" || isFile || headers.accept?.includes("text/html") === true;
}

/**
 * The settings for the served page. The page sends its API requests to the address with which the
 * browser has opened it: a tablet can't reach this computer as "localhost". Empty if the request
 * names no valid host.
 */
export function pageSettingsFor({ headers }: ApiRequest): Partial<BuildSettings> {
  const address = `http://${headers.host}`;
  if (!URL.canParse(address)) return {};
  const { origin } = new URL(address);
  return { apiBaseUrl: origin, printerUrl: `${origin}/demo/printer` };
}

/**
 * Reads a file of the built web app. An address without a file extension is a screen of the app, so
 * it gets the app's page. Returns undefined if there is no such file.
 */
export async function readAppFile(
  folder: string,
  address: string,
  settings: Partial<BuildSettings>,
): Promise<Reply | undefined> {
  if (path.extname(address) && address !== "index.html") return readFileInFolder(folder, address);
  const page = await readFileInFolder(folder, "index.html");
  return page && { ...page, body: withSettings(String(page.body), settings) };
}

async function readFileInFolder(folder: string, address: string): Promise<Reply | undefined> {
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

/**
 * Writes the settings into the page as `globalThis.tamboruSettings`, where the app reads them at
 * its start.
 */
function withSettings(page: string, settings: Partial<BuildSettings>): string {
  // Escapes "<", so that no value can end the script element.
  const json = JSON.stringify(settings).replaceAll("<", "\\u003c");
  const script = `<script>globalThis.tamboruSettings = ${json}</script>`;
  return page.replace(/(?=<script|$)/, () => script);
}

import { platformName } from "../../platform/platformName";

/**
 * Like `fetch`, for requests to the merchant's server. On Android, `fetch` would follow every
 * redirect, but without the token, and often with a GET request in place of a POST request. This
 * repeats the whole request if it is redirected to the same server, such as from "http" to "https".
 * After any other redirect, such as to the login page of a guest network, a GET request is sent as
 * by `fetch`. Any other request isn't sent there, and this rejects.
 */
export async function fetchFromServer(address: string, init: RequestInit): Promise<Response> {
  // Browsers don't tell where a redirect leads, and refuse one of these requests to another origin.
  if (platformName === "web") return fetch(address, init);
  const origin = originOf(address);
  let url = address.replace(origin, newOrigins.get(origin) ?? origin);
  try {
    for (let count = 0; count <= MAX_REDIRECTS; count++) {
      const response = await fetch(url, { ...init, redirect: "manual" });
      const target = isRedirect(response) && response.headers.get("Location");
      if (!target) {
        newOrigins.set(origin, originOf(url));
        return response;
      }
      const next = new URL(target, url).href;
      if (!isSameServer(url, next)) break;
      url = next;
    }
    if ((init.method ?? "GET") === "GET") return await fetch(url, init);
    throw new Error("The request was redirected to another server.");
  } catch (error) {
    // The redirect may have ended.
    newOrigins.delete(origin);
    throw error;
  }
}

/** Some hosts redirect to "https" first, and then to the address with "www.". */
const MAX_REDIRECTS = 3;

/**
 * For each origin, the one that has answered its last request. Other requests go there directly.
 * The stored address stays, because it identifies the server in other stored data.
 */
const newOrigins = new Map<string, string>();

const originOf = (address: string) => /^https?:\/\/[^/?#]+/i.exec(address)?.[0] ?? "";

const isRedirect = ({ status }: Response) => status >= 300 && status < 400;

/**
 * Whether a redirect leads to the same route of the same server. Only the protocol, the port, "www."
 * and a slash at the end may differ, and a secure address must stay secure.
 */
export function isSameServer(from: string, to: string): boolean {
  const [before, after] = [new URL(from), new URL(to)];
  const isLessSecure = before.protocol === "https:" && after.protocol !== "https:";
  return !isLessSecure && routeOf(before) === routeOf(after);
}

const routeOf = ({ hostname, pathname, search }: URL) =>
  hostname.replace(/^www\./, "") + pathname.replace(/\/$/, "") + search;

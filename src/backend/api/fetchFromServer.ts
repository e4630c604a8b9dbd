import { platformName } from "../../platform/platformName";
import { isTemporaryFailure } from "./backendReach";

/**
 * Like `fetch`, for requests to the merchant's server. If the server redirects a request, see
 * `followRedirects`.
 */
export function fetchFromServer(address: string, init: RequestInit): Promise<Response> {
  // Browsers don't tell where a redirect leads, and refuse most redirects of these requests.
  const redirect = platformName === "web" ? "follow" : "manual";
  return followRedirects(address, init.method ?? "GET", (url) => fetch(url, { ...init, redirect }));
}

/**
 * Sends a request to the merchant's server with `send`, which must not follow redirects itself. If
 * the server redirects the request to a new address of its own, such as from "http" to "https",
 * repeats the whole request there. Android would leave out the token, and often the data. Rejects
 * after any other redirect, such as to the login page of a guest network: no other server may get
 * the request.
 */
export async function followRedirects<Answer extends Pick<Response, "status" | "headers">>(
  address: string,
  method: string,
  send: (url: string) => Promise<Answer>,
): Promise<Answer> {
  const origin = originOf(address);
  let url = address.replace(origin, newOrigins.get(origin) ?? origin);
  try {
    for (let count = 0; count <= MAX_REDIRECTS; count++) {
      const answer = await send(url);
      const { status, headers } = answer;
      const target = REDIRECTS.includes(status) && headers.get("Location");
      if (!target) {
        // A server that fails may no longer be the one to ask.
        if (isTemporaryFailure(status)) newOrigins.delete(origin);
        // Another port may only serve the route that was redirected there.
        else if (!/:\d+$/.test(originOf(url))) newOrigins.set(origin, originOf(url));
        return answer;
      }
      url = findNewAddress(url, target, method === "GET" || status >= 307);
    }
    throw new Error("The request was redirected too often.");
  } catch (error) {
    // The redirect may have ended.
    newOrigins.delete(origin);
    throw error;
  }
}

const REDIRECTS = [301, 302, 303, 307, 308];

/** Some hosts redirect to "https" first, and then to the address with "www.". */
const MAX_REDIRECTS = 3;

/**
 * For each origin, the one that has answered its last request. Other requests go there directly.
 * The stored address stays, because it identifies the server in other stored data.
 */
const newOrigins = new Map<string, string>();

const originOf = (address: string) => /^https?:\/\/[^/?#]+/i.exec(address)?.[0] ?? "";

/**
 * Returns the address at which to repeat a request that was redirected from `url` to `target`.
 * Throws if that is another server, or if it is less secure. The server's port may differ, and
 * "www.". `mayChangeRoute`: if false, also throws if the path differs, because the server may have
 * redirected to a login page, and if the address is the same, because the server may already have
 * accepted the data.
 */
export function findNewAddress(url: string, target: string, mayChangeRoute: boolean): string {
  const [from, to] = [new URL(url), new URL(target, url)];
  const isSecureEnough = to.protocol === "https:" || to.protocol === from.protocol;
  const isMoved = routeOf(from) === routeOf(to) && from.href !== to.href;
  if (!isSecureEnough || hostOf(from) !== hostOf(to) || !(mayChangeRoute || isMoved))
    throw new Error("The request was redirected to another server or page.");
  // Some hosts leave out the query when they redirect.
  return to.origin + to.pathname + (to.search || from.search);
}

const hostOf = ({ hostname }: URL) => hostname.replace(/^www\./, "");

const routeOf = ({ pathname }: URL) => pathname.replace(/\/$/, "");

import { once } from "node:events";
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { setCustomBaseUrl } from "../../session/server";
import { subscribeTerminalEvents } from "../realtime/eventStreams";
import { findNewAddress, followRedirects } from "./fetchFromServer";
import { apiGet, apiPost } from "./httpRequests";

const SALE = "api/merchant/orders/pos";

let backend: DemoBackend;
let entrance: Server;
let redirect = { status: 301, to: "" };

// The device has the address of a server that redirects each request.
beforeEach(async () => {
  backend = await connectDevice();
  entrance = createServer(({ url }, response) => {
    response.writeHead(redirect.status, { Location: redirect.to + url }).end();
  }).listen(0, "127.0.0.1");
  await once(entrance, "listening");
  setCustomBaseUrl(`http://127.0.0.1:${(entrance.address() as AddressInfo).port}`);
});
afterEach(async () => {
  entrance.close();
  await backend.close();
});

const listPosts = () => backend.requests.filter(({ method }) => method === "POST");

test.each([301, 302, 307, 308])(
  "a request that is redirected with %i to the server's new address arrives there whole, and once",
  async (status) => {
    redirect = { status, to: backend.url };
    const headers = { authorization: `Bearer ${signIn(backend).authToken}` };
    backend.answerAlways("*", { body: { success: true } });
    expect((await apiPost(SALE, { id: "first" })).ok).toBe(true);
    expect((await apiPost(SALE, { id: "second" })).ok).toBe(true);
    expect(listPosts()).toMatchObject([
      { headers, body: { id: "first" } },
      { headers, body: { id: "second" } },
    ]);
  },
);

test.each([302, 307])(
  "nothing is sent to another server if the server redirects there with %i",
  async (status) => {
    redirect = { status, to: backend.url.replace("127.0.0.1", "localhost") };
    backend.answerAlways("*", { body: { success: true } });
    await expect(apiPost(SALE, {})).rejects.toThrow("redirected");
    await expect(apiGet(SALE)).rejects.toThrow("redirected");
    await new Promise<void>((resolve) => {
      const stop = subscribeTerminalEvents("11", () => {}, {
        onStatus: (status) => status === "offline" && resolve(stop()),
      });
    });
    expect(backend.requests).toEqual([]);
  },
);

const SHOP = "http://shop.example";
const SECURE = "https://shop.example";

test.each([
  ["breaks off", () => Promise.reject(new Error("reset"))],
  ["has an error", async () => new Response(null, { status: 502 })],
])("requests go directly to the server's new address until it %s", async (_what, fail) => {
  const urls: string[] = [];
  let answer = async () => new Response();
  const request = () =>
    followRedirects(`${SHOP}/a`, "POST", async (url) => {
      urls.push(url);
      return url.startsWith(SECURE) ? answer() : Response.redirect(`${SECURE}/a`, 301);
    }).catch(() => null);
  await request();
  await request();
  answer = fail;
  await request();
  await request();
  expect(urls.map((url) => new URL(url).protocol)).toEqual([
    "http:",
    "https:",
    "https:",
    "https:",
    "http:",
    "https:",
  ]);
});

test("if the server redirects one route to another port, other routes stay where they are", async () => {
  const request = async (path: string) => {
    const send = async (url: string) =>
      url === `${SHOP}/photos`
        ? Response.redirect(`${SHOP}:9000/photos`, 307)
        : { url, status: 200, headers: new Headers() };
    return (await followRedirects(SHOP + path, "GET", send)).url;
  };
  expect(await request("/photos")).toBe(`${SHOP}:9000/photos`);
  expect(await request("/sales")).toBe(`${SHOP}/sales`);
});

test.each([
  [`${SHOP}/a?b=1`, "https://shop.example/a?b=1", "https://shop.example/a?b=1"],
  [`${SHOP}/a?b=1`, "https://shop.example/a", "https://shop.example/a?b=1"],
  [`${SHOP}:8080/a`, "https://www.Shop.example:443/a", "https://www.shop.example/a"],
  ["https://www.shop.example/a", "//shop.example/a/", "https://shop.example/a/"],
  ["http://[::1]:8080/pos/a", "https://[::1]/pos/a", "https://[::1]/pos/a"],
  ["https://shop.example/a", `${SHOP}/a`, null],
  [`${SHOP}/a`, "https://portal.example/a", null],
  [`${SHOP}/a`, "https://shop.example@portal.example/a", null],
])("a request to %s that is redirected to %s is repeated at %s", (from, to, expected) => {
  if (expected) expect(findNewAddress(from, to, false)).toBe(expected);
  else expect(() => findNewAddress(from, to, true)).toThrow("another server");
});

test("data are only sent to another route, or to the same address again, if the status asks for it", () => {
  expect(findNewAddress(`${SHOP}/a`, "/login", true)).toBe(`${SHOP}/login`);
  expect(() => findNewAddress(`${SHOP}/a`, "/login", false)).toThrow("page");
  expect(findNewAddress(`${SHOP}/a`, "/a", true)).toBe(`${SHOP}/a`);
  expect(() => findNewAddress(`${SHOP}/a`, "/a", false)).toThrow("page");
});

import { once } from "node:events";
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { setCustomBaseUrl } from "../../session/server";
import { isSameServer } from "./fetchFromServer";
import { apiGet, apiPost } from "./httpRequests";

const SALE = "api/merchant/orders/pos";

let backend: DemoBackend;
let entrance: Server;
let redirect = { status: 301, to: "" };
let redirectCount = 0;

// The device has the address of a server that redirects each request.
beforeEach(async () => {
  backend = await connectDevice();
  redirectCount = 0;
  entrance = createServer(({ url }, response) => {
    redirectCount += 1;
    if (redirect.status === 200) response.end('{"success":true}');
    else response.writeHead(redirect.status, { Location: redirect.to + url }).end();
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
    const countBefore = redirectCount;
    expect((await apiPost(SALE, { id: "second" })).ok).toBe(true);
    expect(redirectCount).toBe(countBefore);
    expect(listPosts()).toMatchObject([
      { headers, body: { id: "first" } },
      { headers, body: { id: "second" } },
    ]);
  },
);

test("when a redirect has ended, requests go to the first address again", async () => {
  redirect = { status: 301, to: backend.url };
  backend.answerAlways("*", { body: { success: true } });
  await apiPost(SALE, {});
  await backend.close();
  redirect.status = 200;
  await expect(apiPost(SALE, {})).rejects.toThrow();
  expect((await apiPost(SALE, {})).ok).toBe(true);
});

test.each([302, 307])(
  "of the requests that are redirected with %i to another server, only reads are sent there",
  async (status) => {
    redirect = { status, to: backend.url.replace("127.0.0.1", "localhost") };
    backend.answerAlways("*", { body: { success: true } });
    await expect(apiPost(SALE, {})).rejects.toThrow("redirected");
    expect((await apiGet(SALE)).ok).toBe(true);
    expect(listPosts()).toEqual([]);
  },
);

test.each([
  ["http://shop.example/a?b=1", "https://shop.example/a?b=1", true],
  ["http://shop.example:8080/a", "https://www.shop.example/a", true],
  ["https://shop.example/a?b=1", "https://shop.example/a/?b=1", true],
  ["https://shop.example/a", "http://shop.example/a", false],
  ["https://www.shop.example/a", "https://shop.example/a", true],
  ["http://shop.example/a", "https://portal.example/a", false],
  ["http://shop.example/a", "http://shop.example/login", false],
])("%s and %s are the same route of the same server: %s", (from, to, expected) => {
  expect(isSameServer(from, to)).toBe(expected);
});

/*
 * Runs the demo backend on a free local port and checks it from outside through raw HTTP requests,
 * and from inside through the object that `startDemoBackend` returns. `start` puts that object
 * into the shared `backend`, from which `call` takes the address, so a test has to start the
 * backend before its first call. Tests script faults on the same object and then compare the
 * replies with the recorded requests. The last group also serves a tiny web app from a temporary
 * folder that its tests share.
 */
import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { type IncomingHttpHeaders, request as open } from "node:http";
import { tmpdir } from "node:os";
import path from "node:path";
import { text } from "node:stream/consumers";
import { type DemoBackend, type DemoBackendOptions, startDemoBackend } from "./backend";

let backend: DemoBackend;

async function start(options?: DemoBackendOptions) {
  backend = await startDemoBackend(options);
}

// Closes only the backend that was started last. A test that called `start` twice would leave the
// first server listening.
afterEach(() => backend.close());

type Call = { headers?: Record<string, string>; body?: unknown };

/** Sends the request exactly as given. `fetch` would change the address and the headers. */
function call(method: string, address: string, { headers, body }: Call = {}) {
  return new Promise<{ status?: number; headers: IncomingHttpHeaders; text: string }>(
    (resolve, reject) => {
      const { hostname, port } = new URL(backend.url);
      const request = open({ hostname, port, method, path: address, headers }, async (response) => {
        resolve({
          status: response.statusCode,
          headers: response.headers,
          text: await text(response),
        });
      });
      // A connection that the backend cuts before replying ends up here, as "socket hang up". The
      // tests of faults expect this rejection.
      request.on("error", reject);
      request.end(body === undefined ? undefined : JSON.stringify(body));
    },
  );
}

test("data and errors have the same envelope", async () => {
  await start();
  // The bare "?" at the end gives an empty query, with which the route must still be found.
  const found = await call("GET", "/api/v1/branches/B001/terminals?");
  expect(found.status).toBe(200);
  expect(JSON.parse(found.text)).toMatchObject({ name: "OK", code: 0, status: 200, success: true });
  expect(found.text).toContain('"terminalCode":"KMGKSR1"');
  expect(found.text).not.toContain(backend.merchant.branches[0]?.terminals[0]?.pin);

  const refused = await call("GET", "/api/v1/branches/B999/terminals");
  expect(refused.status).toBe(404);
  expect(JSON.parse(refused.text)).toEqual({
    name: "Not Found",
    code: 0,
    status: 404,
    success: false,
    error: "BRANCH_NOT_FOUND",
    message: expect.any(String),
    details: {},
    data: {},
  });
});

test("records every request, also to an unknown route", async () => {
  await start();
  await call("GET", "/api/merchant/profile?branchId=B004&limit=200");
  await call("POST", "/main/unknown", { headers: { "x-branch-id": "B001" }, body: { a: 1 } });
  // For arrays, `toMatchObject` also compares the length, so exactly these two requests may be
  // recorded.
  expect(backend.requests).toMatchObject([
    { path: "api/merchant/profile", query: { branchId: "B004", limit: "200" }, status: 200 },
    { method: "POST", headers: { "x-branch-id": "B001" }, body: { a: 1 }, status: 404 },
  ]);
});

test("gives a route's scripted answers first, then its usual one", async () => {
  await start();
  const branches = () => call("GET", "/api/v1/branches");
  backend.answerNext("GET api/v1/branches", { status: 500, body: "<h1>Oops</h1>" });
  backend.answerNext("GET api/v1/branches", { status: 401 });
  // With only a delay, the script replaces nothing: the route runs and its usual 200 is sent after
  // the wait.
  backend.answerNext("GET api/v1/branches", { delayMs: 100 });
  expect(await branches()).toMatchObject({ status: 500, text: "<h1>Oops</h1>" });
  expect(await branches()).toMatchObject({ status: 401 });
  const before = Date.now();
  expect(await branches()).toMatchObject({ status: 200 });
  // Timers and `Date.now` don't share a clock, so a wait of 100 ms can measure slightly shorter.
  // The 5 ms of slack absorb that.
  expect(Date.now() - before).toBeGreaterThanOrEqual(95);
});

test.each([
  ["before", 0],
  ["after", 1],
] as const)("cuts the connection %s the route has run", async (drop, runs) => {
  await start();
  let seen = 0;
  // Counts how often the route reads the branches, which shows whether it ran: not at all for
  // "before", once for "after". The getter is installed after the start, so reads during the start
  // don't count.
  Object.defineProperty(backend.merchant, "branches", {
    get() {
      seen += 1;
      return [];
    },
  });
  backend.answerNext("GET api/v1/branches", { drop });
  await expect(call("GET", "/api/v1/branches")).rejects.toThrow("socket hang up");
  expect(seen).toBe(runs);
  expect(backend.requests).toHaveLength(1);
  // The request is recorded before its script is applied, but gets a status only when a reply is
  // sent. After a cut, the entry therefore exists without one.
  expect(backend.requests[0]?.status).toBeUndefined();
});

test("a lasting fault of one route, or of all, stays until it is removed", async () => {
  await start();
  const branches = async () => (await call("GET", "/api/v1/branches")).status;
  const profile = async () => (await call("GET", "/api/merchant/profile")).status;
  const mend = backend.answerAlways("GET api/v1/branches", { status: 503 });
  backend.answerNext("GET api/v1/branches", { status: 429 });
  // The single 429 is used up first although it was set later; then the lasting 503 answers until
  // `mend` is called.
  expect([await branches(), await branches(), await branches()]).toEqual([429, 503, 503]);
  expect(await profile()).toBe(200);
  mend();
  expect(await branches()).toBe(200);

  const setFault = (name: string) => call("POST", "/demo/trouble", { body: { name } });
  await setFault("unreachable");
  await expect(profile()).rejects.toThrow("socket hang up");
  // The demo's own routes are exempt from a fault of all routes. Otherwise nothing could switch
  // "unreachable" off again over HTTP.
  expect((await setFault("none")).status).toBe(200);
  expect(await profile()).toBe(200);
});

test("allows requests from pages of another origin", async () => {
  await start();
  const { status, headers } = await call("OPTIONS", "/api/v1/terminals/11/tag");
  expect(status).toBe(204);
  expect(headers["access-control-allow-origin"]).toBe("*");
  expect(headers["access-control-allow-methods"]).toContain("PATCH");
  expect(headers["access-control-allow-headers"]).toContain("x-idempotency-key");
  // `serve` answers OPTIONS before it records anything, so preflights don't disturb tests that
  // count requests.
  expect(backend.requests).toEqual([]);
});

describe("with the built app", () => {
  let staticDir: string;

  beforeAll(async () => {
    const folder = await mkdtemp(path.join(tmpdir(), "tamboru-"));
    staticDir = path.join(folder, "web");
    await mkdir(staticDir);
    // Lies beside the served folder, not in it, so that a single ".." would lead to it.
    await writeFile(path.join(folder, "secret.txt"), "secret");
    await writeFile(path.join(staticDir, "db.wasm"), "wasm");
    await writeFile(path.join(staticDir, "index.html"), "<title>App</title><script src=a.js>");
  });

  afterAll(() => rm(path.dirname(staticDir), { recursive: true }));

  const page = { headers: { accept: "text/html" } };

  test("serves the app's files, and its page for a screen's address", async () => {
    await start({ staticDir });
    expect(await call("GET", "/db.wasm")).toMatchObject({
      text: "wasm",
      headers: { "content-type": "application/wasm" },
    });
    expect((await call("GET", "/branch/picker", page)).text).toContain("<title>App</title>");
    // Without the Accept header of a browser, an address with no file extension counts as an API
    // call. So this one is recorded, while the two requests before it are not.
    expect((await call("GET", "/main/unknown")).status).toBe(404);
    expect(backend.requests.map((request) => request.path)).toEqual(["main/unknown"]);
  });

  // The encoded variants matter because `readFileInFolder` decodes the address before it compares
  // folders: "..%2fsecret.txt" becomes "../secret.txt", which resolves to a path beside "web" and
  // gives no file.
  test.each(["/../secret.txt", "/..%2fsecret.txt", "/a/%2e%2e%2f..%2fsecret.txt"])(
    "reads nothing outside the folder: %s",
    async (address) => {
      await start({ staticDir });
      expect(await call("GET", address)).toMatchObject({ status: 404 });
    },
  );

  test("the page gets the address with which it was opened", async () => {
    await start({ staticDir });
    const { text } = await call("GET", "/", { headers: { host: "till.local:4173" } });
    const settings =
      '{"apiBaseUrl":"http://till.local:4173","printerUrl":"http://till.local:4173/demo/printer"}';
    // The settings come before the app's first script, so they are already set when that script
    // runs.
    expect(text).toBe(
      `<title>App</title><script>globalThis.tamboruSettings = ${settings}</script><script src=a.js>`,
    );
  });

  // The last value holds `$&`, which `replace` would expand in a replacement string.
  // `withSettings` passes a function instead, so it stays literal.
  test.each(['"</script><script>alert(1)</script>', 'a"+alert(1)+"', "$&$`"])(
    "keeps the page intact when the Host header is %s",
    async (host) => {
      await start({ staticDir });
      const { text } = await call("GET", "/", { headers: { host } });
      const [, json = ""] =
        /^<title>App<\/title><script>[\w.]+ = (.*)<\/script><script src=a.js>$/.exec(text) ?? [];
      expect(json).not.toContain("<");
      expect(JSON.parse(json)).toBeInstanceOf(Object);
    },
  );

  test("the page gets the settings that were passed to the backend", async () => {
    // Settings given here replace those derived from the Host header entirely; the two aren't
    // merged.
    await start({ staticDir, settings: { dummy: "</script>" } });
    const { text } = await call("GET", "/");
    expect(text).toContain('tamboruSettings = {"dummy":"\\u003c/script>"}</script>');
  });
});

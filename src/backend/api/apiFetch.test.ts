import type { DemoBackend } from "../../../demo/backend";
import { bindDevice, connectDevice, DEVICE_ID, signIn } from "../../../tests/unit/device";
import { allowTimeForRequests, stopTime, waitUntil } from "../../../tests/unit/stoppedTime";
import { DAY_MS } from "../../base/time/days";
import { buildGrant, getGrant, saveGrant } from "../../session/grants";
import { setServerEnv } from "../../session/server";
import { getSession, logout } from "../../session/session";
import { apiFetch } from "./apiFetch";
import { requestWithShortTimeout } from "./requestResult";

let backend: DemoBackend;

beforeEach(async () => {
  logout();
  backend = await connectDevice();
});
afterEach(() => backend.close());

const ACTIVE_ORDERS = "api/merchant/orders/active";
const requestOrders = () => apiFetch(ACTIVE_ORDERS, { method: "GET" });
const refuse = (error: string) =>
  backend.answerNext(`GET ${ACTIVE_ORDERS}`, { status: 401, body: { error } });
const answer = () => backend.answerNext(`GET ${ACTIVE_ORDERS}`, { body: { data: { orders: [] } } });
const countRefreshes = () =>
  backend.requests.filter(({ path }) => path === "api/v1/auth/terminal-refresh").length;

test("an expired token is renewed once for all requests that need it, and these are repeated", async () => {
  const before = signIn(backend).authToken;
  refuse("TOKEN_EXPIRED");
  refuse("TOKEN_EXPIRED");
  answer();
  answer();
  const answers = await Promise.all([requestOrders(), requestOrders()]);
  expect(answers.map(({ status }) => status)).toEqual([200, 200]);
  expect(countRefreshes()).toBe(1);
  const { authToken } = getSession() ?? {};
  expect(authToken).not.toBe(before);
  expect(backend.requests.at(-1)?.headers.authorization).toBe(`Bearer ${authToken}`);
});

test.each([
  ["accepts the request", 200, 7],
  ["refuses the request", 422, 1],
])(
  "after a backend that %s with %i, offline sign-in stays allowed for %i days",
  async (_, status, days) => {
    const ids = { userId: "2", terminalId: "11", deviceId: DEVICE_ID };
    bindDevice(backend);
    signIn(backend);
    const grantedAt = new Date(Date.now() - 6 * DAY_MS).toISOString();
    saveGrant(buildGrant({ ...ids, staffPin: "222333", grantedAt }));
    backend.answerNext(`GET ${ACTIVE_ORDERS}`, { status });
    await requestOrders();
    const end = Date.parse(getGrant(ids)?.expiresAt ?? "");
    expect(Math.round((end - Date.now()) / DAY_MS)).toBe(days);
  },
);

test("the user is signed out if the backend refuses the renewed token too", async () => {
  signIn(backend);
  refuse("TOKEN_EXPIRED");
  refuse("TOKEN_EXPIRED");
  expect(await requestOrders()).toMatchObject({ ok: false, status: 401, fromDummy: false });
  expect(getSession()).toBeNull();
});

const REFRESH = "POST api/v1/auth/terminal-refresh";

test.each([
  ["unreachable", { drop: "before" }],
  ["down", { status: 503 }],
  ["overloaded", { status: 429 }],
  ["slow", { status: 408 }],
  ["behind a proxy that answers null", { body: null }],
  ["behind a proxy that answers with an empty list", { body: [] }],
] as const)(
  "nobody is signed out if the token expires while the backend is %s",
  async (_what, script) => {
    signIn(backend);
    refuse("TOKEN_EXPIRED");
    backend.answerNext(REFRESH, script);
    expect(await requestOrders()).toMatchObject({ fromDummy: true });
    expect(getSession()).not.toBeNull();
    // Once the session has ended, a request counts as unanswered, not as refused: its caller keeps
    // the data and sends them later.
    refuse("TOKEN_EXPIRED");
    backend.answerNext(REFRESH, { status: 401 });
    expect(await requestWithShortTimeout(ACTIVE_ORDERS, { method: "GET" })).toMatchObject({
      is: "silent",
    });
    expect(getSession()).toBeNull();
  },
);

test("requests stop waiting for a slow token renewal, but no second renewal starts before it ends", async () => {
  signIn(backend);
  stopTime();
  backend.answerNext(REFRESH, { delayMs: Number.POSITIVE_INFINITY });
  for (const waitedMs of [8000, 8000, 14_000]) {
    refuse("TOKEN_EXPIRED");
    const requestCount = backend.requests.length;
    const pendingAnswer = requestOrders();
    await waitUntil(() => backend.requests.length > requestCount);
    await allowTimeForRequests();
    jest.advanceTimersByTime(waitedMs);
    expect(await pendingAnswer).toMatchObject({ fromDummy: true });
    expect(countRefreshes()).toBe(1);
  }
  jest.useRealTimers();
  refuse("TOKEN_EXPIRED");
  await requestOrders();
  expect(countRefreshes()).toBe(2);
});

test("a request is cancelled after the timeout, so that it holds no connection", async () => {
  stopTime();
  const requests = jest.spyOn(globalThis, "fetch");
  backend.answerNext(`GET ${ACTIVE_ORDERS}`, { delayMs: Number.POSITIVE_INFINITY });
  const pendingAnswer = requestWithShortTimeout(ACTIVE_ORDERS, { method: "GET" });
  await waitUntil(() => backend.requests.length === 1);
  const isEnded = () => requests.mock.calls[0]?.[1]?.signal?.aborted;
  expect(isEnded()).toBe(false);
  jest.advanceTimersByTime(8000);
  expect(await pendingAnswer).toMatchObject({ is: "silent" });
  expect(isEnded()).toBe(true);
  jest.useRealTimers();
  requests.mockRestore();
});

test("a refused request that was sent without a session doesn't end a later session", async () => {
  refuse("TOKEN_EXPIRED");
  const earlyAnswer = requestOrders();
  signIn(backend);
  expect((await earlyAnswer).status).toBe(401);
  expect(backend.requests).toHaveLength(1);
  expect(getSession()).not.toBeNull();
});

test.each([
  ["PIN_REQUIRED_VOID", { data: { error: "PIN_REQUIRED_VOID" } }, 0],
  ["PIN_INVALID", { error: "PIN_INVALID" }, 0],
  ["X_USER_PIN_BAD", { error: "X_USER_PIN_BAD" }, 1],
])("a 401 with %s renews the token only if it isn't about a PIN", async (_code, body, expected) => {
  signIn(backend);
  backend.answerNext(`GET ${ACTIVE_ORDERS}`, { status: 401, body });
  answer();
  expect((await requestOrders()).status).toBe(expected === 0 ? 401 : 200);
  expect(countRefreshes()).toBe(expected);
  expect(getSession()).not.toBeNull();
});

test("a late refusal doesn't end the session of the next user", async () => {
  signIn(backend, "bima");
  const body = { error: "TOKEN_EXPIRED" };
  const refusal = backend.holdNext(`GET ${ACTIVE_ORDERS}`, { status: 401, body });
  const late = requestOrders();
  await refusal.arrived;
  logout();
  signIn(backend, "ratna");
  refusal.send();
  expect((await late).status).toBe(401);
  expect(getSession()?.username).toBe("ratna");
  expect(countRefreshes()).toBe(0);
});

test("renewed tokens that arrive after a sign-out aren't used for the user's next session", async () => {
  signIn(backend);
  refuse("TOKEN_EXPIRED");
  const renewal = backend.holdNext("POST api/v1/auth/terminal-refresh", {
    body: { data: { accessToken: "late", refreshToken: "late" } },
  });
  const late = requestOrders();
  await renewal.arrived;
  logout();
  signIn(backend);
  refuse("TOKEN_EXPIRED");
  answer();
  expect((await requestOrders()).status).toBe(200);
  renewal.send();
  expect((await late).status).toBe(401);
  expect(countRefreshes()).toBe(2);
  expect(getSession()?.authToken).toMatch(/^(?!late)./);
});

test.each([
  ["a lost connection", { drop: "before" }],
  ["an HTML page instead of JSON", { status: 502, body: "<h1>Bad gateway</h1>" }],
  ["an empty body", { body: "" }],
  ["a mere text", { body: '"OK"' }],
  ["null", { body: null }],
  ["a list where none was requested", { body: [] }],
  ["incomplete JSON", { body: '{"success": true, "da' }],
] as const)("%s counts as no answer", async (_what, script) => {
  backend.answerNext("POST api/v1/terminals/11/bind", script);
  expect(await apiFetch("api/v1/terminals/11/bind")).toMatchObject({
    ok: false,
    status: 404,
    fromDummy: true,
    data: { code: "E422" },
  });
});

test("the status 204 is a success without a body", async () => {
  backend.answerNext("POST api/v1/terminals/11/bind", { status: 204, body: "" });
  expect(await apiFetch("api/v1/terminals/11/bind")).toMatchObject({ ok: true, data: {} });
});

test("nothing is sent on a device without a server", async () => {
  setServerEnv("prod");
  expect(await requestOrders()).toEqual({ ok: false, status: 0, data: null, fromDummy: false });
  expect(backend.requests).toEqual([]);
});

/*
 * Checks when `checkBackendReachable` trusts the reported network state and when it asks the
 * backend. Each case sets a state with `setNetworkState`, may script the backend's answer, and
 * then compares the result with the number of requests sent.
 */
import type { DemoBackend } from "../../../demo/backend";
import { connectDevice } from "../../../tests/unit/device";
import * as network from "../../platform/network";
import { setServerEnv } from "../../session/server";
import { checkBackendReachable } from "./online";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
});
afterEach(async () => {
  jest.restoreAllMocks();
  await backend.close();
});

/**
 * Connected but without internet: only in this state does the answer depend on a request.
 */
const WITHOUT_INTERNET = { isConnected: true, isInternetReachable: false };

/**
 * Keeps growing across the tests, because the reused answer lives in the module and outlasts a
 * single test. A minute is well beyond the 14 seconds for which it is kept.
 */
let minutes = 0;

/**
 * Makes the device report this state of its network, and lets a minute pass, so that no earlier
 * answer is used again.
 */
function setNetworkState(state: network.NetworkState): void {
  jest.spyOn(network, "readNetworkState").mockResolvedValue(state);
  minutes += 1;
  jest.spyOn(Date, "now").mockReturnValue(minutes * 60_000);
}

// A refusal still proves that the backend is there, but a web page doesn't. The endless delay is
// cut off by the limit of 2000 ms.
test.each([
  ["answers", {}, true],
  ["refuses", { status: 403, body: { error: "FORBIDDEN" } }, true],
  ["can't be reached", { drop: "before" }, false],
  ["doesn't answer in time", { delayMs: Number.POSITIVE_INFINITY }, false],
  ["is hidden by the login page of a guest network", { body: "<html>" }, false],
] as const)(
  "without internet access, the backend decides whether the device is online: it %s",
  async (_what, script, isOnline) => {
    setNetworkState(WITHOUT_INTERNET);
    backend.answerAlways("*", script);
    // Two checks at once must share one request.
    const answers = await Promise.all([checkBackendReachable(), checkBackendReachable()]);
    expect(answers).toEqual([isOnline, isOnline]);
    expect(backend.requests).toHaveLength(1);
  },
);

test("no request is sent if the state of the network or the chosen server is enough to decide", async () => {
  setNetworkState({ isConnected: false, isInternetReachable: false });
  expect(await checkBackendReachable()).toBe(false);
  // A missing `isInternetReachable` counts as true, so the backend isn't asked.
  setNetworkState({ isConnected: true });
  expect(await checkBackendReachable()).toBe(true);
  setNetworkState(WITHOUT_INTERNET);
  setServerEnv("prod");
  expect(await checkBackendReachable()).toBe(false);
  expect(backend.requests).toEqual([]);
});

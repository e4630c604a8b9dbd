/*
 * Checks the display bus from both ends: a customer display that receives calls from the backend's
 * stream, and a till that sends orders over the websocket. The bus keeps its listeners, its
 * connections and its note of a sent order in module state, so each test has to undo what it
 * opened before the next one runs. The last test covers the age of data.
 */
import { connectDevice, signIn } from "../../../tests/unit/device";
import { createScriptedSockets } from "../../../tests/unit/scriptedSockets";
import { getSseFeedStatus } from "../../backend/realtime/sseFeeds";
import { builtInSettings } from "../../platform/builtInSettings";
import { type BindingInput, saveBinding } from "../../session/binding";
import { setCustomBaseUrl, setServerEnv } from "../../session/server";
import {
  closeUnwatchedDisplay,
  dataAgeMs,
  publishDisplayOrder,
  refreshDisplayTransport,
  subscribeDisplay,
  subscribeDisplayLive,
} from "./displayBus";
import { type DisplayEvent, NO_TICKET } from "./displayEvents";

const display: BindingInput = {
  terminalId: "13",
  terminalCode: "KMGVIEW1",
  branchId: "B001",
  branchName: "Kopi Lembayung Kemang",
  tag: "view_pelanggan",
  pairedKasirId: "11",
  boundAt: "2026-01-01T00:00:00Z",
};

/**
 * Polls every 5 ms on real timers, so it would hang in a test that uses fake ones. A condition
 * that never comes true ends only with the test's timeout.
 */
async function waitUntil(isSo: () => boolean): Promise<void> {
  while (!isSo()) await new Promise((resolve) => setTimeout(resolve, 5));
}

test("a customer display shows the orders of its cashier, also after it is paired with another one", async () => {
  builtInSettings.terminalApiBaseUrl = "http://backend.test";
  const backend = await connectDevice();
  signIn(backend);
  saveBinding(display);
  let isLive = false;
  const stopLive = subscribeDisplayLive((now) => {
    isLive = now;
  });
  const shown: DisplayEvent[] = [];
  const stop = subscribeDisplay((event) => shown.push(event));
  await waitUntil(() => getSseFeedStatus("term:11") === "online");
  const publishCall = (terminalId: string, ticket: string) =>
    backend.merchant.events.publish({ type: "call", terminalId, payload: { ticket } });
  // The call for terminal 15 goes first: if the display also took other tills' events, B1 would
  // stand before A1 in `shown`.
  publishCall("15", "B1");
  publishCall("11", "A1");
  await waitUntil(() => shown.length > 0);

  saveBinding({ ...display, pairedKasirId: "15" });
  refreshDisplayTransport();
  // `follow` ends the old stream before it starts the next, so the old feed is already offline
  // when the call returns.
  expect(getSseFeedStatus("term:11")).toBe("offline");
  await waitUntil(() => getSseFeedStatus("term:15") === "online");
  publishCall("11", "A2");
  publishCall("15", "B2");
  await waitUntil(() => shown.length > 1);
  expect(shown).toEqual([
    { type: "call", ticket: "A1" },
    { type: "call", ticket: "B2" },
  ]);

  expect(isLive).toBe(true);
  // The last display to unsubscribe closes the connections. The live listener is still subscribed
  // at that point and hears `false`.
  stop();
  expect(isLive).toBe(false);
  expect(getSseFeedStatus("term:15")).toBe("offline");
  stopLive();
  await backend.close();
});

test("a till connects again to report that an order has ended while it was offline", () => {
  setCustomBaseUrl("http://backend.test");
  setServerEnv("custom");
  jest.useFakeTimers();
  const { openSocket, last } = createScriptedSockets();
  jest.spyOn(globalThis, "WebSocket").mockImplementation(openSocket as never);
  publishDisplayOrder("N1", [{ name: "Es Teh", qty: 1, price: 18_900 }]);
  last().open();
  last().lose();
  // Publishing opens a new socket at once, which isn't open yet. The empty order therefore waits
  // as the unsent one.
  publishDisplayOrder(NO_TICKET, []);
  // Both attempts fail before they open. 10 seconds cover the pauses of 2 and 4 seconds, and the
  // waiting order outlives each lost socket.
  for (const _ of [1, 2]) {
    last().lose();
    jest.advanceTimersByTime(10_000);
  }
  last().open();
  expect(last().sent).toMatchObject([{ ticket: NO_TICKET, items: [] }]);
  closeUnwatchedDisplay();
  expect(jest.getTimerCount()).toBe(0);
  jest.restoreAllMocks();
  jest.useRealTimers();
});

// With now = 5000, one second after 1970 gives 5000 - 1000 = 4000. A time in the future, 6000,
// gives 0 and not -1000.
test.each([
  [0, -1],
  ["not a date", -1],
  ["1970-01-01T00:00:01Z", 4000],
  [6000, 0],
])("data of %j are %d ms old", (time, age) => {
  expect(dataAgeMs(time, 5000)).toBe(age);
});

/*
 * Drives the display's websocket with scripted sockets and fake timers, so that lost connections,
 * pauses and heartbeats happen exactly when a test says so. Events and changes of `isLive` go into
 * one list, which also proves their order. `isWatched` stands for an open display and decides
 * whether a lost connection is restored.
 */
import { createScriptedSockets } from "../../../tests/unit/scriptedSockets";
import { setTerminal } from "../../session/binding";
import { setCustomBaseUrl, setServerEnv } from "../../session/server";
import type { DisplayEvent } from "./displayEvents";
import { createDisplaySocket } from "./displaySocket";

const call: DisplayEvent = { type: "call", ticket: "A1" };

function createTestSocket() {
  const { sockets, openSocket, last } = createScriptedSockets();
  const device = { isWatched: true };
  const events: unknown[] = [];
  const socket = createDisplaySocket(
    {
      onEvent: (event) => events.push(event),
      // `socket` may be used here because the handler runs only after `createDisplaySocket` has
      // returned.
      onLive: () => events.push(socket.isLive()),
      onBeat: () => {},
      isWanted: () => device.isWatched,
    },
    openSocket,
  );
  return { socket, device, events, sockets, last };
}

beforeEach(() => {
  setCustomBaseUrl("http://backend.test");
  setServerEnv("custom");
  setTerminal({ terminalCode: "K01", branchId: "B1", branchName: "Menteng" });
  jest.useFakeTimers();
});
afterEach(() => {
  jest.useRealTimers();
  jest.restoreAllMocks();
});

test("connects again as long as a display is open", () => {
  // The pauses are random after the twelfth.
  jest.spyOn(Math, "random").mockReturnValue(0.5);
  const { socket, device, sockets, last } = createTestSocket();
  socket.open();
  // No socket opens in this loop, so the count of tries never returns to 0 and the pauses grow
  // from 2 to 30 seconds. The thirteenth and fourteenth are 45 with the fixed random value.
  for (const seconds of [2, 4, 8, 16, ...Array(8).fill(30), 45, 45]) {
    const count = sockets.length;
    last().lose();
    // One millisecond short of the pause there must be no new socket yet.
    jest.advanceTimersByTime(seconds * 1000 - 1);
    expect(sockets).toHaveLength(count);
    jest.advanceTimersByTime(1);
    expect(sockets).toHaveLength(count + 1);
  }
  device.isWatched = false;
  last().lose();
  expect(jest.getTimerCount()).toBe(0);
});

const createOrderEvent = (ticket: string): DisplayEvent => ({ type: "order", ticket, items: [] });

test("sends events while it is open, and of earlier ones only the latest order", () => {
  const { socket, events, last } = createTestSocket();
  socket.open();
  for (const event of [createOrderEvent("A1"), createOrderEvent("A2"), call]) socket.send(event);
  last().open();
  // A2 has replaced A1, and the call was dropped because only orders wait. `splice(0)` empties the
  // list, so the next check sees later frames only.
  expect(last().sent.splice(0)).toEqual([{ ...createOrderEvent("A2"), terminal: "K01" }]);
  socket.send(call);
  jest.advanceTimersByTime(30_000);
  expect(last().sent).toEqual([
    { ...call, terminal: "K01" },
    { type: "PING", terminal: "K01" },
  ]);
  last().receive("{broken");
  last().receive({ type: "PONG" });
  last().receive(call);
  socket.close();
  // After `close`, neither a late frame nor the loss of the old socket may reach the handlers or
  // start a timer.
  last().receive(call);
  last().lose();
  expect(events).toEqual([true, call, false]);
  expect(jest.getTimerCount()).toBe(0);
});

test("a connection that no longer answers is replaced", () => {
  const { socket, events, sockets, last } = createTestSocket();
  socket.open();
  last().open();
  // Ten minutes without any PONG don't end the connection. Once one has arrived, 120 seconds of
  // silence do, and the first retry follows after 2 seconds.
  jest.advanceTimersByTime(600_000);
  expect(sockets).toHaveLength(1);
  last().receive({ type: "PONG" });
  jest.advanceTimersByTime(120_000);
  expect(events).toEqual([true, false]);
  jest.advanceTimersByTime(2000);
  expect(sockets).toHaveLength(2);
  socket.close();
});

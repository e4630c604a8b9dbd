import { createScriptedSockets } from "../../../tests/unit/scriptedSockets";
import { createChannel } from "./channel";

const PING = { type: "PING", payload: {} };

function createTestChannel() {
  const { sockets, openSocket, last } = createScriptedSockets();
  const device = { hasBackend: true, active: true, up: true, probeMs: 0, random: 0.999 };
  const events: string[] = [];
  const away: number[] = [];
  const channel = createChannel(
    {
      getUrl: () => "ws://backend.test",
      onMessage: ({ type }, awayMs) => {
        events.push(String(type));
        away.push(awayMs);
      },
      onStatus: () => events.push(channel.isOpen() ? "open" : "closed"),
      onIdle: () => {},
      onReconnect: () => events.push("reconnect"),
    },
    {
      openSocket,
      hasBackend: () => device.hasBackend,
      isActive: () => device.active,
      isNetworkUp: async () => {
        if (device.probeMs) await new Promise((resolve) => setTimeout(resolve, device.probeMs));
        return device.up;
      },
      random: () => device.random,
    },
  );
  return { channel, device, events, away, sockets, last };
}

const passTime = (ms: number) => jest.advanceTimersByTimeAsync(ms);

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test("the pauses between tries grow to a minute, and the channel tries at once when the app comes to the front", async () => {
  const { channel, device, events, sockets, last } = createTestChannel();
  channel.start();
  await passTime(0);
  for (const seconds of [2, 4, 8, 16, 30, 30, 30, 30, 30, 30, 30, 30]) {
    const count = sockets.length;
    last().lose();
    await passTime(seconds * 1000 + 498);
    expect(sockets).toHaveLength(count);
    await passTime(1);
    expect(sockets).toHaveLength(count + 1);
    expect(channel.hasGivenUp()).toBe(false);
  }
  last().lose();
  expect(channel.hasGivenUp()).toBe(true);
  await passTime(60_000);
  expect(sockets).toHaveLength(13);
  await passTime(499);
  expect(sockets).toHaveLength(14);
  // Another device would try again at another time.
  device.random = 0;
  last().lose();
  await passTime(30_000);
  expect(sockets).toHaveLength(15);
  last().lose();

  channel.revive();
  await passTime(0);
  expect(sockets).toHaveLength(16);
  expect(channel.hasGivenUp()).toBe(true);
  last().open();
  expect(channel.hasGivenUp()).toBe(false);
  expect(events.at(-2)).toBe("reconnect");
});

test("a server that closes each connection at once is tried less and less often", async () => {
  const { channel, sockets, last } = createTestChannel();
  channel.start();
  await passTime(0);
  const drop = async (afterMs: number, pauseMs: number) => {
    const count = sockets.length;
    last().open();
    expect([channel.hasFailed(), channel.hasGivenUp()]).toEqual([false, false]);
    await passTime(afterMs);
    last().lose();
    await passTime(pauseMs + 498);
    expect(sockets).toHaveLength(count);
    await passTime(1);
    expect(sockets).toHaveLength(count + 1);
  };
  for (const pauseMs of [2000, 4000, 8000, 16_000, 30_000, 30_000]) await drop(1000, pauseMs);
  await drop(30_000, 2000);
  await drop(1000, 4000);
  channel.stop();
});

test("a connection that was lost in the background is tried again when the app comes to the front", async () => {
  const { channel, device, sockets, last } = createTestChannel();
  channel.start();
  await passTime(0);
  last().open();
  device.active = false;
  last().lose();
  await passTime(40_000);
  expect(sockets).toHaveLength(1);
  device.active = true;
  channel.revive();
  await passTime(0);
  expect(sockets).toHaveLength(2);
  last().lose();
  channel.revive();
  await passTime(0);
  expect(sockets).toHaveLength(2);
});

test("a connection that doesn't open within 15 seconds is given up", async () => {
  const { channel, sockets } = createTestChannel();
  channel.start();
  await passTime(15_000 + 2499);
  expect(sockets).toHaveLength(2);
  channel.stop();
});

test.each([
  ["in the background", { active: false }],
  ["without a network", { up: false }],
])("%s, each try counts as failed, and the channel connects later by itself", async (_, state) => {
  const { channel, device, sockets } = createTestChannel();
  Object.assign(device, state);
  channel.start();
  await passTime(310_000);
  expect(channel.hasGivenUp()).toBe(true);
  Object.assign(device, { active: true, up: true });
  expect(sockets).toHaveLength(0);
  await passTime(61_000);
  expect(sockets).toHaveLength(1);
});

test("missed messages are fetched after each reconnection, but not after the first connection", async () => {
  const { channel, events, last } = createTestChannel();
  channel.start();
  await passTime(0);
  last().open();
  expect(events).toEqual(["open"]);
  last().lose();
  await passTime(2500);
  last().open();
  expect(events).toEqual(["open", "closed", "reconnect", "open"]);

  channel.stop();
  channel.start();
  await passTime(0);
  last().lose();
  await passTime(2500);
  last().open();
  expect(events.slice(4)).toEqual(["closed", "reconnect", "open"]);
});

test("the first messages after a reconnection come with the time for which the device was offline", async () => {
  const { channel, away, last } = createTestChannel();
  const receiveMessage = () => last().receive({ type: "NEWS" });
  channel.start();
  await passTime(0);
  last().open();
  receiveMessage();
  await passTime(5000);
  receiveMessage();
  last().lose();
  await passTime(2499);
  last().open();
  receiveMessage();
  last().lose();
  await passTime(4499);
  last().open();
  receiveMessage();
  channel.stop();
  channel.start();
  await passTime(0);
  last().open();
  receiveMessage();
  expect(away).toEqual([Number.POSITIVE_INFINITY, 0, 2499, 6998, Number.POSITIVE_INFINITY]);
  channel.stop();
});

test("a connection is closed after 90 seconds without a pong", async () => {
  const { channel, sockets, last } = createTestChannel();
  channel.start();
  await passTime(0);
  const first = last();
  first.open();
  await passTime(300_000);
  // The backend has never answered a ping, so its silence doesn't count.
  expect(first.sent).toEqual(Array(10).fill(PING));

  first.receive({ type: "PONG" });
  await passTime(90_000);
  expect(sockets).toHaveLength(1);
  await passTime(30_000);
  expect([first.readyState, first.sent.length]).toEqual([2, 13]);
  await passTime(2500);

  // The last pong is older than 90 seconds, but this connection isn't.
  const second = last();
  expect(second).not.toBe(first);
  second.open();
  await passTime(90_000);
  expect(second.sent).toEqual([PING, PING, PING]);
  await passTime(30_000);
  expect([second.readyState, second.sent.length]).toEqual([2, 3]);
  first.lose();
  await passTime(2500);
  expect(sockets).toHaveLength(3);
});

test("a stopped channel stays closed", async () => {
  const { channel, device, events, sockets, last } = createTestChannel();
  channel.start();
  channel.start();
  await passTime(0);
  expect(sockets).toHaveLength(1);
  const old = last();
  old.open();
  channel.stop();
  old.receive({ type: "LATE" });
  old.lose();
  await passTime(600_000);
  expect(sockets).toHaveLength(1);
  expect(events).toEqual(["open"]);

  device.probeMs = 1000;
  channel.start();
  await passTime(500);
  channel.stop();
  channel.start();
  await passTime(600);
  expect(sockets).toHaveLength(1);
  await passTime(400);
  expect(sockets).toHaveLength(2);
  channel.stop();
  // The socket opens after `stop`, as on Android: there, closing a socket has no effect before it
  // is open.
  last().open();
  expect(last().readyState).toBe(2);
  expect(jest.getTimerCount()).toBe(0);
});

test("without a backend, no connection is tried", async () => {
  const { channel, device, sockets } = createTestChannel();
  device.hasBackend = false;
  channel.start();
  await passTime(600_000);
  expect(sockets).toHaveLength(0);
  expect(jest.getTimerCount()).toBe(0);
});

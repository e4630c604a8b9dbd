/*
 * Runs the stream subscriptions and their client against a demo backend while the clock stands
 * still. A test scripts the backend's answers, subscribes, waits for a condition with `waitUntil`,
 * and moves the time by hand to get past a pause. It then compares the requests that the backend
 * has recorded with the events gathered in `events`. Each test has to stop its own streams,
 * because the cleanup waits until no timer is left.
 */
import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { allowTimeForRequests, stopTime, waitUntil } from "../../../tests/unit/stoppedTime";
import { unitHttp } from "../../platform/httpStream.unit";
import { getTerminal, setTerminal } from "../../session/binding";
import { setServerEnv } from "../../session/server";
import { getSession, saveSession } from "../../session/session";
import { subscribeQueueEvents, subscribeTerminalEvents } from "./eventStreams";
import { SseClient } from "./sseClient";
import { getSseFeedStatus, subscribeSseFeed, terminalFeedId } from "./sseFeeds";
import type { SseEvent } from "./sseParser";

const STREAM = "GET api/v1/terminals/11/events";

let backend: DemoBackend;
let events: SseEvent[] = [];
const addEvent = (event: SseEvent) => {
  events.push(event);
};

beforeEach(async () => {
  // The clock must stop before the backend is created. `getTimerCount` in the cleanup counts only
  // fake timers, so it would miss timers that the backend had started on the real clock.
  stopTime();
  events = [];
  // Set again for each test, because the test of repeated requests turns it off.
  unitHttp.streams = true;
  backend = await connectDevice();
  signIn(backend);
});
afterEach(async () => {
  // Waits for the backend's timers too. They end when the backend notices that the stream is
  // closed.
  await waitUntil(() => jest.getTimerCount() === 0);
  jest.useRealTimers();
  await backend.close();
});

/**
 * `STREAM` begins with the method but a recorded path doesn't, so the path is compared with the
 * end of `STREAM`.
 */
const listStreamRequests = () => backend.requests.filter(({ path }) => STREAM.endsWith(path));
/**
 * Counts every successful answer so far, including those of streams that have ended since. After
 * one reconnection the count is therefore 2, not 1.
 */
const isOpen = (count = 1) =>
  listStreamRequests().filter(({ status }) => status === 200).length === count;
/** Whether the stream is closed and pauses until its next try. */
const isWaiting = () => getSseFeedStatus(terminalFeedId("11")) === "offline";
const publish = (code: string, target: { terminalId?: string; branchId?: string }) =>
  backend.merchant.events.publish({ type: "order", payload: { code }, ...target });
const codes = () => events.map(({ data }) => (data as { code?: string }).code);

test("a stream that has ended is opened again after the last event", async () => {
  const seven = 'id: 7\r\nevent: call\r\ndata: {"code":"É1"}\r\n\r\n';
  // Only three events come out of this. The two `data` lines are joined, and only one space after
  // the colon is dropped, which gives "a\n b". The ping and the `retry` block together give one
  // empty message. The second event with id 7 is a repetition and isn't delivered, nor is "tail",
  // which no blank line completes.
  const body = `${seven}data: a\ndata:  b\n\n: ping\n\nretry: 5\n\n${seven}data: tail`;
  backend.answerNext(STREAM, { body });
  const stop = subscribeTerminalEvents("11", addEvent);
  await waitUntil(isWaiting);
  expect(events.map(({ id, type, data }) => [id, type, data])).toEqual([
    ["7", "call", { code: "É1" }],
    ["", "message", "a\n b"],
    ["", "message", ""],
  ]);

  // The `retry: 5` of the body doesn't shorten the pause: after 1999 ms there is still one
  // request, and by 2499 ms the second one goes out.
  jest.advanceTimersByTime(1999);
  await allowTimeForRequests();
  expect(listStreamRequests()).toHaveLength(1);
  jest.advanceTimersByTime(500);
  await waitUntil(() => isOpen(2));
  const { headers, query } = listStreamRequests()[1] ?? {};
  // The events without an id came after event 7 but haven't cleared the remembered id. The token
  // travels in the query and not in a header.
  expect(headers).toMatchObject({ "last-event-id": "7", "x-terminal-code": "KMGKSR1" });
  expect(headers).not.toHaveProperty("authorization");
  expect(query).toEqual({ token: getSession()?.authToken });
  stop();
});

test("each stream delivers only its own events, and empty ones in pauses", async () => {
  const stops = [subscribeTerminalEvents("11", addEvent), subscribeQueueEvents("B001", addEvent)];
  // The first event is the present state of the queue.
  await waitUntil(() => events.length === 1);
  // Taking the event out empties the list again, so the counts below start from 0.
  expect(events.pop()?.type).toBe("queue");
  // `isOpen` sees only the terminal's stream, so the successful answers of both streams are
  // counted here.
  await waitUntil(() => backend.requests.filter(({ status }) => status === 200).length === 2);
  publish("other terminal", { terminalId: "12" });
  publish("terminal", { terminalId: "11" });
  publish("other branch", { branchId: "B004" });
  publish("queue", { branchId: "B001" });
  await waitUntil(() => events.length === 2);
  // Sorted because the two streams are independent, so the order in which their events arrive
  // isn't fixed.
  expect(codes().sort()).toEqual(["queue", "terminal"]);
  jest.advanceTimersByTime(15_000);
  // Each stream gives an empty event, and the queue's stream also gives its state again.
  await waitUntil(() => events.length === 5);
  const lifeSign = { id: "", type: "message", data: "", raw: "" };
  expect(events.filter(({ type }) => type === "message")).toEqual([lifeSign, lifeSign]);
  for (const stop of stops) stop();
});

test("events that were missed while the stream was closed are delivered", async () => {
  // Uses the client directly, because the same one has to be stopped and started again. Each call
  // of `subscribeTerminalEvents` creates a new client, which wouldn't know the last event seen.
  const client = new SseClient(`${backend.url}/api/v1/terminals/11/events`, {
    onMessage: addEvent,
  });
  client.start();
  await waitUntil(() => isOpen());
  publish("seen", { terminalId: "11" });
  await waitUntil(() => events.length === 1);
  client.stop();
  publish("missed", { terminalId: "11" });
  client.start();
  await waitUntil(() => events.length === 2);
  expect(codes()).toEqual(["seen", "missed"]);
  client.stop();
});

test("an expired token is renewed once, and the stream is opened with the new one", async () => {
  const [session] = backend.merchant.sessions;
  // Changes the token only on the backend's side, so the one that the device has saved is now
  // refused with 401.
  if (session) session.accessToken = "another one";
  const stop = subscribeTerminalEvents("11", addEvent);
  await allowTimeForRequests();
  // The renewed token is refused too, so it isn't renewed a second time.
  backend.answerNext(STREAM, { status: 401 });
  jest.advanceTimersByTime(2500);
  await waitUntil(isWaiting);
  // A second step of time is needed: the first one let the request with the renewed token go out,
  // and this one ends the pause after its refusal.
  jest.advanceTimersByTime(4500);
  await waitUntil(() => isOpen());
  expect(backend.requests.map(({ path, status }) => [path.split("/").at(-1), status])).toEqual([
    ["events", 401],
    ["terminal-refresh", 200],
    ["events", 401],
    ["events", 200],
  ]);
  stop();
});

test("the user stays signed in if the token can't be renewed", async () => {
  backend.answerNext(STREAM, { status: 401 });
  backend.answerNext("POST api/v1/auth/terminal-refresh", { status: 401 });
  const stop = subscribeTerminalEvents("11", addEvent);
  await waitUntil(isWaiting);
  // A refused renewal leaves the session in place. Compare the next test, where the session has no
  // tokens at all.
  expect(getSession()).not.toBeNull();
  stop();
});

test("a queue board without any token is signed out", async () => {
  setTerminal({ ...getTerminal(), tag: "view_queue" });
  // Picks out the three tokens only to leave them behind: `session` keeps all other fields and is
  // saved without them.
  const { authToken, authKey, refreshToken, ...session } = getSession() ?? {};
  saveSession(session);
  backend.answerNext(STREAM, { status: 401 });
  const stop = subscribeTerminalEvents("11", addEvent);
  await waitUntil(() => getSession() === null);
  stop();
});

test("a feed has the best status of its clients", async () => {
  const feed: string[] = [];
  const own: string[] = [];
  // The space is deliberate: " 11" must lead to the same feed as "11".
  const unsubscribe = subscribeSseFeed(terminalFeedId(" 11"), (status) => feed.push(status));
  const stopFirst = subscribeTerminalEvents("11", addEvent, {
    onStatus: (status) => own.push(status),
  });
  await waitUntil(() => isOpen());
  // The backend records its answer before the client has necessarily handled it, so the client's
  // own status is awaited as well.
  await waitUntil(() => own.length === 2);
  const stopSecond = subscribeTerminalEvents("11", addEvent);
  stopFirst();
  stopSecond();
  // The second client changes nothing while the first is online. Once the first stops, the best
  // status left is the second's "connecting", as it had no time to open. When that stops too, the
  // feed is offline. The first client's own listener isn't told of its stop.
  expect(feed).toEqual(["offline", "connecting", "online", "connecting", "offline"]);
  expect(own).toEqual(["connecting", "online"]);
  unsubscribe();
});

// A `pollMs` of 500 still leads to a pause of 2000 ms. Without the option, the pause is 8000 ms.
test.each([
  [500, 2000],
  [undefined, 8000],
])(
  "if answers can't be read as a stream, the request is repeated (pollMs: %s)",
  async (pollMs, waitMs) => {
    unitHttp.streams = false;
    backend.answerNext(STREAM, { body: "id: 1\ndata: x\n\n" });
    // Event 1 is repeated but delivered only once. Event 2 counts although no blank line follows
    // it, unlike the unfinished event of a real stream in the first test.
    backend.answerNext(STREAM, { body: "id: 1\ndata: x\n\nid: 2\ndata: y" });
    const stop = subscribeTerminalEvents("11", addEvent, { pollMs });
    await waitUntil(() => events.length === 1);
    await allowTimeForRequests();
    // Stops one millisecond short of the pause, so that the next step of 1 ms proves its exact
    // length.
    jest.advanceTimersByTime(waitMs - 1);
    await allowTimeForRequests();
    expect(listStreamRequests()).toHaveLength(1);
    jest.advanceTimersByTime(1);
    await waitUntil(() => events.length === 2);
    expect(events.map(({ data }) => data)).toEqual(["x", "y"]);
    stop();
  },
);

test("without a merchant's own server, no stream is opened", async () => {
  setServerEnv("prod");
  const statuses: string[] = [];
  const stop = subscribeTerminalEvents("11", addEvent, {
    onStatus: (status) => statuses.push(status),
  });
  // Gives a request the time to arrive, as otherwise its absence would prove nothing.
  await allowTimeForRequests();
  expect(statuses).toEqual(["connecting", "offline"]);
  expect(listStreamRequests()).toEqual([]);
  stop();
});

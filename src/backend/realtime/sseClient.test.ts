/*
 * Drives `SseClient` against a fake HTTP stream and a stopped clock, to check when it gives up a
 * silent connection and opens another. Each request of the client is added to a shared list,
 * through which a test answers it and writes to its body. The list is emptied before each test, so
 * index 0 is the test's first request.
 */
import { stopTime } from "../../../tests/unit/stoppedTime";
import { openHttpStream } from "../../platform/httpStream";
import { setCustomBaseUrl, setServerEnv } from "../../session/server";
import { SseClient } from "./sseClient";

jest.mock("../../platform/httpStream", () => ({ openHttpStream: jest.fn() }));

/** All requests so far. None ends by itself, as if a router had dropped the connection. */
const requests: { write: (text: string) => void; answer: () => void }[] = [];

beforeEach(() => {
  setCustomBaseUrl("http://backend.test");
  setServerEnv("custom");
  stopTime();
  requests.length = 0;
  jest.mocked(openHttpStream).mockImplementation((_url, { signal }) => {
    let writer: ReadableStreamDefaultController<Uint8Array> | undefined;
    const body = new ReadableStream<Uint8Array>({
      start: (controller) => {
        writer = controller;
      },
    });
    return new Promise((resolve, reject) => {
      requests.push({
        write: (text) => writer?.enqueue(new TextEncoder().encode(text)),
        answer: () => resolve(Object.assign(new Response(body), { text: async () => "" })),
      });
      // Before the answer, an abort rejects the request. Afterwards `reject` has no effect, and
      // the error in the body ends the client's pending read.
      signal.addEventListener("abort", () => {
        reject(new Error("aborted"));
        writer?.error(new Error("aborted"));
      });
    });
  });
});
afterEach(() => jest.useRealTimers());

const passTime = (seconds: number) => jest.advanceTimersByTimeAsync(seconds * 1000);

test("a stream is opened again when its signs of life stop", async () => {
  const client = new SseClient("http://backend.test/events");
  client.start();
  requests[0]?.answer();
  await passTime(0);
  requests[0]?.write("id: 1\ndata: A1\n\n");
  // So far there were only events, no signs of life. The next event may take hours.
  await passTime(3600);
  expect(client.getStatus()).toBe("online");

  requests[0]?.write(": ping\n\n");
  await passTime(80);
  requests[0]?.write("id: 2\ndata: A2\n\n");
  // The event after 80 seconds restarted the 90-second limit, so the connection lasts until 170
  // seconds after the ping.
  await passTime(89);
  expect(requests).toHaveLength(1);
  await passTime(1);
  expect(client.getStatus()).toBe("offline");
  await passTime(2.5);
  expect(requests).toHaveLength(2);

  // This connection is lost before its first sign of life.
  requests[1]?.answer();
  // The client still knows about the first stream's ping, so the 90-second limit applies at once.
  // The other 2.5 seconds cover the retry delay.
  await passTime(92.5);
  expect(requests).toHaveLength(3);
  client.stop();
  await passTime(0);
  expect(jest.getTimerCount()).toBe(0);
});

test("an unanswered request is sent again after a minute", async () => {
  const client = new SseClient("http://backend.test/events");
  client.start();
  await passTime(59);
  expect(requests).toHaveLength(1);
  await passTime(3.5);
  expect(requests).toHaveLength(2);
  client.stop();
  client.start();
  await passTime(0);
  // The aborted second request must not schedule a retry beside the new start. The one timer left
  // is the third request's answer limit.
  expect([requests.length, jest.getTimerCount()]).toEqual([3, 1]);
  client.stop();
});

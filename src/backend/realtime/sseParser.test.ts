/*
 * Checks how bytes and text become events: pieces of a stream, a complete answer, and single
 * blocks with unusual fields.
 */
import { createSseReader, parseSseBlock, parseSseText } from "./sseParser";

test("events are read correctly however the stream is cut into pieces", () => {
  const blocks = [
    'id: 7\r\nevent: call\r\ndata: {"code":"É1"}\r\n\r\n',
    "data: a\ndata:  b\n\n",
    ": ping\n\n",
    "retry: 5\n\n",
    "data: tail",
  ];
  const bytes = Buffer.from(blocks.join(""));
  for (const size of [1, 2, 3, 50, bytes.length]) {
    const readEvents = createSseReader();
    const events = [];
    for (let at = 0; at < bytes.length; at += size) {
      events.push(...readEvents(bytes.subarray(at, at + size)));
    }
    // "É" takes two bytes, so size 1 cuts through it as well as through the line ends. The `retry`
    // block has no field in use and gives no event, and "tail" still waits for its blank line. Of
    // the two spaces before "b", one belongs to the format.
    expect(events).toEqual([
      { id: "7", type: "call", data: { code: "É1" }, raw: '{"code":"É1"}' },
      { id: "", type: "message", data: "a\n b", raw: "a\n b" },
      { id: "", type: "message", data: "", raw: "" },
    ]);
  }
});

test("a whole answer includes its last, unfinished event", () => {
  expect(parseSseText("data: 1\n\n\ndata: 2").map(({ data }) => data)).toEqual([1, 2]);
});

test.each([
  ["event:\nid: 1\nid: 2", { id: "2", type: "message", data: "" }],
  ["event: queue \ndata:{broken", { id: "", type: "queue", data: "{broken" }],
  ["data\nevents: x", null],
])("reads the block %j", (block, event) => {
  expect(parseSseBlock(block)).toEqual(event && expect.objectContaining(event));
});

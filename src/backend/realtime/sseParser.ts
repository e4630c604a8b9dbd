/** An event of one of the backend's event streams. */
export type SseEvent = {
  /** Empty if the backend gave none. */
  id: string;
  type: string;
  /** The parsed JSON; if it isn't JSON, the text itself. */
  data: unknown;
  raw: string;
};

const LINE_END = /\r?\n/;
const BLANK_LINE = /\r?\n\r?\n/;

/**
 * Returns a function that reads a stream piece by piece. Each call takes the next bytes, and
 * returns the events that are complete with them.
 */
export function createSseReader(): (bytes: Uint8Array) => SseEvent[] {
  const decoder = new TextDecoder();
  let unfinished = "";
  return (bytes) => {
    unfinished += decoder.decode(bytes, { stream: true });
    const blocks = unfinished.split(BLANK_LINE);
    unfinished = blocks.pop() ?? "";
    return parseBlocks(blocks);
  };
}

/** Reads the events of an answer that has arrived as a whole. */
export function parseSseText(text: string): SseEvent[] {
  return parseBlocks(text.split(BLANK_LINE));
}

function parseBlocks(blocks: string[]): SseEvent[] {
  return blocks.map(parseSseBlock).filter((event) => event !== null);
}

/**
 * Reads one event. Returns null if the block has no field that the app uses. A block that has only
 * comments is a sign of life, and becomes an empty event.
 */
export function parseSseBlock(block: string): SseEvent | null {
  const fields = block.split(LINE_END).flatMap((line) => {
    const [, name, value] = /^(event|data|id|):(.*)$/s.exec(line) ?? [];
    return name === undefined || value === undefined ? [] : [{ name, value }];
  });
  if (fields.length === 0) return null;
  const valuesOf = (wanted: string) =>
    fields.filter(({ name }) => name === wanted).map(({ value }) => value);
  const raw = valuesOf("data")
    .map((value) => value.replace(/^ /, ""))
    .join("\n");
  return {
    id: valuesOf("id").at(-1)?.trim() ?? "",
    type: valuesOf("event").at(-1)?.trim() || "message",
    data: parseData(raw),
    raw,
  };
}

/** Whether the event is an empty one, which only shows that the connection still works. */
export function isSignOfLife({ id, type, raw }: SseEvent): boolean {
  return id === "" && type === "message" && raw === "";
}

function parseData(raw: string): unknown {
  try {
    return JSON.parse(raw);
  } catch {
    return raw;
  }
}

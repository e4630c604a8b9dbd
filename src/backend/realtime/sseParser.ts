/** An event of one of the backend's event streams. */
export type SseEvent = {
  /** Empty when the backend gave none. */
  id: string;
  type: string;
  /** Parsed where it is JSON, else the text itself. */
  data: unknown;
  raw: string;
};

const LINE_END = /\r?\n/;
const BLANK_LINE = /\r?\n\r?\n/;

/** Reads a stream piece by piece: each call gives the events that its bytes have completed. */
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

/** The events of an answer that was read as a whole. */
export function parseSseText(text: string): SseEvent[] {
  return parseBlocks(text.split(BLANK_LINE));
}

function parseBlocks(blocks: string[]): SseEvent[] {
  return blocks.map(parseSseBlock).filter((event) => event !== null);
}

/** null for a block that says nothing. One of comments alone, a sign of life, is an empty event. */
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

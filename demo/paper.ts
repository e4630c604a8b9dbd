/** Reads the bytes that were sent to a receipt printer, and returns what it prints. */

type Look = "bold" | "large" | "centred";

type Content = { text: string } | { qr: string } | { picture: Picture };

/** A printed picture. `dots`: true for black, row by row from the top left. */
type Picture = { width: number; dots: boolean[] };

export type PrintedPart = (Content & { look: Look[] }) | "cut";

type Printer = { parts: PrintedPart[]; look: Set<Look>; line: string; qr: string };

/** Returns the next `count` bytes of the stream, one character for each byte. */
type Take = (count: number) => string;

/**
 * The printer commands that the app uses. Any other is an error, because printers differ in what
 * else they understand. If a command begins like another one, the longer one stands first.
 */
const COMMANDS: [string, (printer: Printer, take: Take) => void][] = [
  ["\n", endLine],
  ["\x1b@", ({ look }) => look.clear()],
  ["\x1ba\x00", ({ look }) => look.delete("centred")],
  ["\x1ba\x01", ({ look }) => look.add("centred")],
  ["\x1bE\x00", ({ look }) => look.delete("bold")],
  ["\x1bE\x01", ({ look }) => look.add("bold")],
  ["\x1d!\x00", ({ look }) => look.delete("large")],
  ["\x1d!\x11", ({ look }) => look.add("large")],
  ["\x1dV\x00", ({ parts }) => parts.push("cut")],
  ["\x1dv0\x00", (printer, take) => addPart(printer, { picture: readPicture(take) })],
  // The model, square size and error correction of the QR code. They print nothing.
  ["\x1d(k\x04\x001A2\x00", () => {}],
  ["\x1d(k\x03\x001C\x06", () => {}],
  ["\x1d(k\x03\x001E1", () => {}],
  ["\x1d(k\x03\x001Q0", (printer) => addPart(printer, { qr: printer.qr })],
  ["\x1d(k", storeQr],
  // Opens the cash drawer, which prints nothing.
  ["\x1bp\x00\x32\xc8", () => {}],
];

/**
 * Reads the bytes of a printed document. Throws if it has a command or a character that the app
 * never sends, or if its end is missing.
 */
export function parsePrintData(bytes: Uint8Array): PrintedPart[] {
  const stream = Buffer.from(bytes).toString("latin1");
  const printer: Printer = { parts: [], look: new Set(), line: "", qr: "" };
  let position = 0;
  const take: Take = (count) => {
    const characters = stream.slice(position, position + count);
    if (characters.length < count) throw new Error("The end of the last command is missing");
    position += count;
    return characters;
  };

  while (position < stream.length) {
    const command = COMMANDS.find(([name]) => stream.startsWith(name, position));
    if (command) {
      const [name, run] = command;
      take(name.length);
      run(printer, take);
    } else if (/[ -~]/.test(stream.charAt(position))) {
      printer.line += take(1);
    } else {
      const next = Buffer.from(bytes.slice(position, position + 4)).toString("hex");
      throw new Error(`No command of the app begins with ${next}, at byte ${position}`);
    }
  }
  if (printer.line) throw new Error("The end of the last line is missing");
  return printer.parts;
}

/** The texts as they were sent. The printer breaks a text that is too long for one line. */
export function printedTextsOf(parts: PrintedPart[]): string[] {
  return parts.flatMap((part) => (part !== "cut" && "text" in part ? part.text : []));
}

function addPart({ parts, look }: Printer, content: Content): void {
  parts.push({ ...content, look: [...look] });
}

function endLine(printer: Printer): void {
  addPart(printer, { text: printer.line });
  printer.line = "";
}

function storeQr(printer: Printer, take: Take): void {
  const stored = take(readCount(take));
  if (!stored.startsWith("1P0")) throw new Error("The app sends no such command for a QR code");
  printer.qr = stored.slice(3);
}

function readPicture(take: Take): Picture {
  const bytesInRow = readCount(take);
  const rows = readCount(take);
  const bits = Array.from(take(bytesInRow * rows), (byte) =>
    byte.charCodeAt(0).toString(2).padStart(8, "0"),
  );
  return { width: bytesInRow * 8, dots: Array.from(bits.join(""), (bit) => bit === "1") };
}

function readCount(take: Take): number {
  const [low = 0, high = 0] = Buffer.from(take(2), "latin1");
  return low + 256 * high;
}

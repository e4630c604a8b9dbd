/*
 * Feeds hand-written printer bytes to `parsePrintData` and compares the parts it returns, or
 * expects it to throw.
 */
import { parsePrintData, printedTextsOf } from "./paper";

/**
 * With latin1 each character becomes one byte, so the escapes below are exactly the bytes sent.
 * UTF-8 would make two bytes of `\xe9`.
 */
const read = (stream: string) => parsePrintData(Buffer.from(stream, "latin1"));

/**
 * The stored content is `a`, an escape and a line feed, which must not be taken for commands. Its
 * length, 6, also counts the `1P0` in front.
 */
const QR_COMMANDS =
  "\x1ba\x01\x1d(k\x04\x001A2\x00\x1d(k\x03\x001C\x06\x1d(k\x03\x001E1\x1d(k\x06\x001P0a\x1b\n\x1d(k\x03\x001Q0\n";

test("reads texts, their style, a QR code and the cut of a printed document", () => {
  const paper = read(
    `\x1b@\x1ba\x01\x1d!\x11KEDAI\n\x1d!\x00\x1ba\x00\x1bE\x01TOTAL  Rp 5\n\x1bE\x00${QR_COMMANDS}Terima kasih\n\n\x1dV\x00`,
  );
  expect(paper).toEqual([
    { text: "KEDAI", look: ["centred", "large"] },
    { text: "TOTAL  Rp 5", look: ["bold"] },
    { qr: "a\x1b\n", look: ["centred"] },
    { text: "", look: ["centred"] },
    { text: "Terima kasih", look: ["centred"] },
    { text: "", look: ["centred"] },
    "cut",
  ]);
  expect(printedTextsOf(paper)).toEqual(["KEDAI", "TOTAL  Rp 5", "", "Terima kasih", ""]);
});

test("reads a picture dot by dot", () => {
  // One byte for each row and two rows: 0x80 gives 10000000 and 0x0a gives 00001010.
  const picture = "\x1dv0\x00\x01\x00\x02\x00\x80\x0a";
  expect(read(picture)).toEqual([
    { picture: { width: 8, dots: Array.from("1000000000001010", (dot) => dot === "1") }, look: [] },
  ]);
});

test.each(["\x1b@", "\x1b@\x1bp\x00\x32\xc8"])("prints nothing for %j", (stream) => {
  expect(read(stream)).toEqual([]);
});

// The last two end too early: the picture has one of its two bytes, and `Su` has no line feed.
test.each([
  ["another alignment", "\x1ba\x02"],
  ["a partial cut", "\x1dV\x01"],
  ["a drawer on the other pin", "\x1bp\x01\x32\xc8"],
  ["another size of QR code", "\x1d(k\x03\x001C\x08"],
  ["a tab", "a\tb\n"],
  ["a letter that isn't ASCII", "caf\xe9\n"],
  ["half a picture", "\x1dv0\x00\x01\x00\x02\x00\x80"],
  ["half a line", "Kopi\nSu"],
])("refuses %s", (_what, stream) => {
  expect(() => read(stream)).toThrow();
});

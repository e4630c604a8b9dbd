/**
 * The printer commands, texts and rows of which all printed documents are made. Texts are sent as
 * ASCII, and only common commands are used, because printers differ.
 */

import { formatCurrency, rpNum } from "../../base/money/format";
import { fromBase64, joinBytes, toHex } from "./bytes";

/** The number of characters in a line on narrow paper. */
export const ESC_COLS = 32;
/** The number of characters in a line on wide paper. */
export const ESC_COLS_WIDE = 48;
export type Cols = typeof ESC_COLS | typeof ESC_COLS_WIDE;

/**
 * Reads the number of characters in a line from a stored or chosen value. Anything but 48 counts as
 * narrow paper.
 */
export function readCols(value: unknown): Cols {
  return value === ESC_COLS_WIDE ? ESC_COLS_WIDE : ESC_COLS;
}

export const RESET_PRINTER = "\x1b@";
export const ALIGN_LEFT = "\x1ba\x00";
export const ALIGN_CENTRE = "\x1ba\x01";
export const BOLD = "\x1bE\x01";
export const BOLD_OFF = "\x1bE\x00";
export const DOUBLE_SIZE = "\x1d!\x11";
export const NORMAL_SIZE = "\x1d!\x00";
/**
 * Moves the paper up by four lines, so that `CUT_PAPER` doesn't cut through the last printed line.
 */
export const FEED_TO_BLADE = "\n\n\n\n";
export const CUT_PAPER = "\x1dV\x00";

const ASCII_EQUIVALENTS: Readonly<Record<string, string>> = {
  "×": "x",
  "·": "-",
  "–": "-",
  "—": "-",
  "•": "-",
  "‘": "'",
  "’": "'",
  "‚": "'",
  "“": '"',
  "”": '"',
  "„": '"',
  "›": ">",
  "‹": "<",
  "✓": "v",
  "✕": "x",
  // The bar in "½", which becomes "1⁄2".
  "⁄": "/",
};

/**
 * Replaces each letter with ASCII: accents are removed, and what has no similar character becomes a
 * question mark.
 */
function toAscii(text: string): string {
  const plain = text
    // Otherwise "1½" would become "11/2".
    .replace(/(\d)([¼-¾⅐-⅞])/g, "$1 $2")
    .normalize("NFKD")
    .replace(/[\u0300-\u036f]/g, "");
  return Array.from(plain, (char) =>
    char < "\x80" ? char : (ASCII_EQUIVALENTS[char] ?? "?"),
  ).join("");
}

/**
 * Replaces control characters with blanks. Names and notes are typed by guests or staff, and could
 * otherwise contain printer commands.
 */
function toPrintable(text: string): string {
  const isPrintable = (char: string) => char === "\n" || (char >= " " && char < "\x7f");
  return Array.from(toAscii(text), (char) => (isPrintable(char) ? char : " ")).join("");
}

/** A printed line. If it is wider than the paper, the printer continues in the next line. */
export function text(line: string): string {
  return `${toPrintable(line)}\n`;
}

/**
 * A row with a text at the left and an amount at the right. If both together are too wide, one
 * blank separates them, and the printer continues in the next line. A text that alone is wider than
 * the paper is cut.
 */
export function row2(left: string, right: string, width: number = ESC_COLS): string {
  const leftText = Array.from(left).slice(0, width);
  const rightText = Array.from(right).slice(0, width);
  const gap = Math.max(1, width - leftText.length - rightText.length);
  return text(leftText.join("") + " ".repeat(gap) + rightText.join(""));
}

/**
 * The printed form of an amount: in dollars for the currency AUD, else in rupiah. The minus sign
 * comes before the currency.
 */
export function escMoney(amount: number, currency?: string): string {
  return currency?.trim().toUpperCase() === "AUD"
    ? formatCurrency(amount, currency)
    : escRp(amount);
}

export function escRp(amount: number): string {
  return `${amount < 0 ? "-" : ""}Rp ${rpNum(Math.abs(amount))}`;
}

const MAX_QR_BYTES = 512;

const twoBytes = (value: number) => String.fromCharCode(value & 255, (value >> 8) & 255);

/**
 * Builds the command that prints a centred QR code. Only the first 512 characters are encoded. The
 * lines printed after it stay centred.
 */
export function buildQrBytes(data: string): Uint8Array {
  const encoded = toAscii(data).slice(0, MAX_QR_BYTES);
  const command = (content: string) => `\x1d(k${twoBytes(content.length)}${content}`;
  return joinBytes([
    ALIGN_CENTRE,
    // Model 2, squares of 6 dots, error correction M.
    command("1A2\x00"),
    command("1C\x06"),
    command("1E1"),
    command(`1P0${encoded}`),
    command("1Q0"),
    "\n",
  ]);
}

/**
 * A black and white picture as base64. Each row has whole bytes and each dot one bit, from left to
 * right; 1 is black.
 */
export type RasterImage = { widthPx: number; heightPx: number; base64: string };

/**
 * Builds the command that prints a picture. If the picture is wider than the paper, its right edge
 * is cut off. The lines after it are centred, too.
 */
export function buildRasterImageBytes(image: RasterImage, cols: number): Uint8Array {
  const maxWidth = cols >= ESC_COLS_WIDE ? 576 : 384;
  const width = Math.min(maxWidth, Math.max(8, Math.floor(image.widthPx)));
  const height = Math.max(1, Math.floor(image.heightPx));
  const bytesInRow = Math.ceil(width / 8);
  const stride = Math.max(1, Math.ceil(image.widthPx / 8));
  const source = fromBase64(image.base64);
  const dots = new Uint8Array(bytesInRow * height).map(
    (_, index) => source[Math.floor(index / bytesInRow) * stride + (index % bytesInRow)] ?? 0,
  );
  return joinBytes([
    ALIGN_CENTRE,
    "\x1dv0\x00",
    twoBytes(bytesInRow),
    twoBytes(height),
    dots,
    "\n",
  ]);
}

/** Builds the command that opens the cash drawer, which is connected to the printer. */
export function buildDrawerKickBytes(): Uint8Array {
  return joinBytes([RESET_PRINTER, "\x1bp\x00\x32\xc8"]);
}

export const DRAWER_KICK_HEX = toHex(buildDrawerKickBytes());

import { roundHalfUp } from "../../base/rounding";
import type { CartLine } from "../sales/cartLine";
import { activeLines, type CartLines, cutDiscount, struckLines, withDiscount } from "./lines";

/** Dishes on their way from one bill to another, for saved bills and open ones alike. */

/** Some pieces of a line, with their share of its discount: half a unit of money rounds up. */
export function piecesOf(line: CartLine, qty: number): CartLine {
  if (qty >= line.qty) return line;
  return withDiscount({ ...line, qty }, roundHalfUp(((line.discount ?? 0) * qty) / line.qty));
}

/**
 * Takes the pieces off the lines that they are most like, and gives what was there of them. Voided lines stay
 * with their bill.
 */
export function takePieces(
  lines: CartLines,
  pieces: CartLines,
): { left: CartLines; taken: CartLine[] } {
  let left = lines;
  const taken: CartLine[] = [];
  const wanted = [...pieces];
  for (let piece = wanted.shift(); piece; piece = wanted.shift()) {
    const line = findLikest(left, piece);
    if (!line) continue;
    const isWhole = piece.qty >= line.qty;
    const part = isWhole ? line : withDiscount({ ...line, qty: piece.qty }, piece.discount ?? 0);
    left = left.flatMap((each) => {
      if (each !== line) return [each];
      return isWhole ? [] : [without(line, part)];
    });
    taken.push(part);
    if (piece.qty > line.qty) wanted.unshift(without(piece, line));
  }
  return { left, taken };
}

/** Of what was sold of a bill, the pieces that were voided on it since. */
export function findStruck(sold: CartLines, bill: CartLines): CartLine[] {
  const missing = takePieces(sold, activeLines(bill)).left;
  return takePieces(missing, struckLines(bill)).taken;
}

/** Once dishes are voided in the sale too, nobody may take off more of them with the same consent. */
export function dropStruck(lines: CartLines, pieces: CartLines): CartLines {
  const wanted = new Map<string, number>();
  for (const { id, qty } of pieces) wanted.set(id, (wanted.get(id) ?? 0) + qty);
  return lines.flatMap((line) => {
    const qty = line.voided ? Math.min(line.qty, wanted.get(line.id) ?? 0) : 0;
    if (qty === 0) return [line];
    wanted.set(line.id, (wanted.get(line.id) ?? 0) - qty);
    return qty < line.qty ? [piecesOf(line, line.qty - qty)] : [];
  });
}

/** What stays is the difference, not rounded once more. */
function without(line: CartLine, { qty, discount = 0 }: CartLine): CartLine {
  const rest = Math.max(0, (line.discount ?? 0) - discount);
  return cutDiscount(withDiscount({ ...line, qty: line.qty - qty }, rest));
}

/** A bill that is open may have another price or note by now: then any line of the dish will do. */
function findLikest(lines: CartLines, piece: CartLine): CartLine | undefined {
  const own = lines.filter(({ id, voided }) => id === piece.id && !voided);
  const same = own.filter((line) => isSameDish(line, piece));
  const distance = (line: CartLine) => Math.abs(discountOfOne(line) - discountOfOne(piece));
  return (same.length > 0 ? same : own).sort((a, b) => distance(a) - distance(b))[0];
}

const discountOfOne = ({ discount = 0, qty }: CartLine) => discount / qty;

/** The same dish at the same price, with the same extras and note, adds up. */
export function addPieces(lines: CartLines, pieces: CartLines): CartLines {
  const all = [...lines];
  for (const piece of pieces) {
    const at = all.findIndex((line) => !line.voided && isSameDish(line, piece));
    const same = all[at];
    if (!same) {
      all.push(piece);
      continue;
    }
    const discount = (same.discount ?? 0) + (piece.discount ?? 0);
    all[at] = withDiscount({ ...same, qty: same.qty + piece.qty }, discount);
  }
  return all;
}

function isSameDish(a: CartLine, b: CartLine): boolean {
  return dishKey(a) === dishKey(b);
}

export function dishKey({ id, basePrice, modifiers = [], note = "" }: CartLine): string {
  return JSON.stringify([id, basePrice, note, modifiers.map(({ name, price }) => [name, price])]);
}

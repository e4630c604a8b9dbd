/**
 * Moves pieces of dishes from the lines of one bill to those of another. A line such as "3 × Tea"
 * has three pieces.
 */

import { roundHalfUp } from "../../base/rounding";
import type { CartLine } from "../sales/cartLine";
import { activeLines, type CartLines, limitDiscount, voidedLines, withDiscount } from "./lines";

/**
 * Returns the line with only `qty` of its pieces. They get their share of the line's discount,
 * rounded half up.
 */
export function reduceToPieces(line: CartLine, qty: number): CartLine {
  if (qty >= line.qty) return line;
  return withDiscount({ ...line, qty }, roundHalfUp(((line.discount ?? 0) * qty) / line.qty));
}

/**
 * Removes `pieces` from `lines`. Each piece is taken from the most similar line of the same dish,
 * but never from a voided one. `left`: the remaining lines. `taken`: the pieces that were found.
 */
export function takePieces(
  lines: CartLines,
  pieces: CartLines,
): { left: CartLines; taken: CartLine[] } {
  let left = lines;
  const taken: CartLine[] = [];
  const wanted = [...pieces];
  for (let piece = wanted.shift(); piece; piece = wanted.shift()) {
    const line = findMostSimilarLine(left, piece);
    if (!line) continue;
    const isWhole = piece.qty >= line.qty;
    const part = isWhole ? line : withDiscount({ ...line, qty: piece.qty }, piece.discount ?? 0);
    left = left.flatMap((each) => {
      if (each !== line) return [each];
      return isWhole ? [] : [withoutPieces(line, part)];
    });
    taken.push(part);
    if (piece.qty > line.qty) wanted.unshift(withoutPieces(piece, line));
  }
  return { left, taken };
}

/**
 * Finds pieces that the stored sale still has, but that are voided on the bill. `sold`: the lines
 * of the sale.
 */
export function findVoidedPieces(sold: CartLines, bill: CartLines): CartLine[] {
  const missing = takePieces(sold, activeLines(bill)).left;
  return takePieces(missing, voidedLines(bill)).taken;
}

/**
 * Removes voided pieces from the bill's lines. Call it once they are voided in the stored sale too.
 * Otherwise another sold piece of the same dish would count as voided.
 */
export function removeVoidedPieces(lines: CartLines, pieces: CartLines): CartLines {
  const wanted = new Map<string, number>();
  for (const { id, qty } of pieces) wanted.set(id, (wanted.get(id) ?? 0) + qty);
  return lines.flatMap((line) => {
    const qty = line.voided ? Math.min(line.qty, wanted.get(line.id) ?? 0) : 0;
    if (qty === 0) return [line];
    wanted.set(line.id, (wanted.get(line.id) ?? 0) - qty);
    return qty < line.qty ? [reduceToPieces(line, line.qty - qty)] : [];
  });
}

/**
 * Returns the line without some of its pieces. Its discount is reduced by exactly the discount of
 * those pieces. If both parts were rounded separately, their sum could be wrong.
 */
function withoutPieces(line: CartLine, { qty, discount = 0 }: CartLine): CartLine {
  const rest = Math.max(0, (line.discount ?? 0) - discount);
  return limitDiscount(withDiscount({ ...line, qty: line.qty - qty }, rest));
}

/**
 * Finds the line from which a piece is taken: one with the same price, extras and note. If there is
 * none, another line of the same dish is taken, because the cashier may have changed its price or
 * note. Of several such lines, it takes the one with the most similar discount.
 */
function findMostSimilarLine(lines: CartLines, piece: CartLine): CartLine | undefined {
  const linesOfDish = lines.filter(({ id, voided }) => id === piece.id && !voided);
  const same = linesOfDish.filter((line) => isSameDish(line, piece));
  const distance = (line: CartLine) => Math.abs(discountPerPiece(line) - discountPerPiece(piece));
  return (same.length > 0 ? same : linesOfDish).sort((a, b) => distance(a) - distance(b))[0];
}

const discountPerPiece = ({ discount = 0, qty }: CartLine) => discount / qty;

/**
 * Adds pieces to the bill's lines. A piece joins the line with the same dish, price, extras and
 * note, unless that line is voided. If there is no such line, the piece gets a new one.
 */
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

/** The same text for two lines if they have the same dish, price, extras and note. */
export function dishKey({ id, basePrice, modifiers = [], note = "" }: CartLine): string {
  return JSON.stringify([id, basePrice, note, modifiers.map(({ name, price }) => [name, price])]);
}

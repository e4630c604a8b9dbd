/**
 * Reads the lines of a bill, or returns them with a change. The given list itself is never changed.
 */

import { type CartLine, unitPrice } from "../sales/cartLine";

export type CartLines = readonly CartLine[];

export function activeLines(lines: CartLines): CartLine[] {
  return lines.filter(({ voided }) => !voided);
}

/** The voided lines, without their `voided` mark. */
export function voidedLines(lines: CartLines): CartLine[] {
  return lines.flatMap(({ voided, ...line }) => (voided ? [line] : []));
}

/**
 * Returns a key for each line. A dish's first line has the dish's id as its key ("tea"), its second
 * one also a number ("tea 2"). If a line is removed, no other dish gets its key. With an index,
 * that would happen.
 */
export function lineKeys(lines: CartLines): string[] {
  const counts = new Map<string, number>();
  return lines.map(({ id }) => {
    const nth = (counts.get(id) ?? 0) + 1;
    counts.set(id, nth);
    return nth === 1 ? id : `${id} ${nth}`;
  });
}

export function findLine(lines: CartLines, key: string): CartLine | undefined {
  return lines[lineKeys(lines).indexOf(key)];
}

/** Finds the line with this key. Returns undefined if it is voided or doesn't exist. */
export function findActiveLine(lines: CartLines, key: string): CartLine | undefined {
  const line = findLine(lines, key);
  return line?.voided ? undefined : line;
}

/**
 * Finds the first line of a dish that isn't voided. If all its lines are voided, returns the first
 * of them.
 */
export function findDish(lines: CartLines, id: string): CartLine | undefined {
  const own = lines.filter((line) => line.id === id);
  return own.find(({ voided }) => !voided) ?? own[0];
}

export function lineKeyOfDish(lines: CartLines, id: string): string {
  const line = findDish(lines, id);
  return (line && lineKeys(lines)[lines.indexOf(line)]) ?? "";
}

/** The number of pieces on all lines, without voided ones: 3 for two teas and one rice. */
export const countActivePieces = (lines: CartLines): number =>
  activeLines(lines).reduce((sum, { qty }) => sum + qty, 0);

/** The number of pieces of one dish on all its lines, without voided ones. */
export function countDish(lines: CartLines, id: string): number {
  return countActivePieces(lines.filter((line) => line.id === id));
}

type Dish = { id: string; name: string; price: number };

/**
 * Adds one piece of the dish. If the dish is already on the bill, the piece gets the price, extras
 * and note of its line. Voided pieces stay voided, because restoring them may need an approval.
 */
export function addMenuItem(lines: CartLines, { id, name, price }: Dish): CartLines {
  if (countDish(lines, id) === 0) {
    return [...lines, { id, name, basePrice: price, qty: 1, modifiers: [], discount: 0 }];
  }
  return changeQtyByOne(lines, lineKeyOfDish(lines, id), 1);
}

/** Adds or removes one piece. A line without pieces is removed. */
export function changeQtyByOne(lines: CartLines, key: string, by: 1 | -1): CartLines {
  return changeLine(lines, key, (line) =>
    line.qty + by < 1 ? null : { ...line, qty: line.qty + by },
  );
}

export function removeLine(lines: CartLines, key: string): CartLines {
  return changeLine(lines, key, () => null);
}

export type LineEdit = Partial<Pick<CartLine, "basePrice" | "discount" | "note">>;

export function editLine(lines: CartLines, key: string, edit: LineEdit): CartLines {
  return changeLine(lines, key, (line) => withEdit(line, edit));
}

export function setLineVoided(lines: CartLines, key: string, voided: boolean): CartLines {
  return changeLine(lines, key, ({ voided: before, ...line }) =>
    voided ? { ...line, voided } : line,
  );
}

/** Applies the change to the line. An empty text removes the note. */
function withEdit(line: CartLine, { discount, ...edit }: LineEdit): CartLine {
  const agreed = discount === undefined ? line : withDiscount(line, discount);
  const { note, ...rest } = { ...agreed, ...edit };
  return note ? { ...rest, note } : rest;
}

/** Sets the line's discount. If `limitDiscount` has remembered a higher one, that is forgotten. */
export function withDiscount({ agreedDiscount, ...line }: CartLine, discount: number): CartLine {
  return { ...line, discount };
}

function changeLine(
  lines: CartLines,
  key: string,
  change: (line: CartLine) => CartLine | null,
): CartLines {
  const index = lineKeys(lines).indexOf(key);
  const line = lines[index];
  if (!line) return lines;
  const changed = change(line);
  return lines.flatMap((each, at) => {
    if (at !== index) return [each];
    return changed ? [limitDiscount(changed)] : [];
  });
}

/**
 * Limits the line's discount to the line's price. Otherwise it would make other lines cheaper. The
 * full discount is remembered in `agreedDiscount`. It applies again once the line costs enough, for
 * example after another piece is added.
 */
export function limitDiscount(line: CartLine): CartLine {
  const worth = unitPrice(line) * line.qty;
  const agreed = line.agreedDiscount ?? line.discount ?? 0;
  if (agreed > worth) return { ...line, discount: worth, agreedDiscount: agreed };
  return line.agreedDiscount === undefined ? line : withDiscount(line, agreed);
}

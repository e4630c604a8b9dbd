import { type CartLine, unitPrice } from "../sales/cartLine";

/** The lines of a cart, and each way to change them. A change gives a new list. */
export type CartLines = readonly CartLine[];

export function activeLines(lines: CartLines): CartLine[] {
  return lines.filter(({ voided }) => !voided);
}

/** What was voided on a bill, as it was ordered. */
export function struckLines(lines: CartLines): CartLine[] {
  return lines.flatMap(({ voided, ...line }) => (voided ? [line] : []));
}

/**
 * Names that tell lines apart, since a loaded bill may have several of one dish: the id, and which of its
 * lines it is. A name that is gone is nobody else's, so a second quick press changes no other line.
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

/** undefined for a line that was voided, too. */
export function findCharged(lines: CartLines, key: string): CartLine | undefined {
  const line = findLine(lines, key);
  return line?.voided ? undefined : line;
}

/** The line of a dish, the charged one first. */
export function findDish(lines: CartLines, id: string): CartLine | undefined {
  const own = lines.filter((line) => line.id === id);
  return own.find(({ voided }) => !voided) ?? own[0];
}

export function keyOfDish(lines: CartLines, id: string): string {
  const line = findDish(lines, id);
  return (line && lineKeys(lines)[lines.indexOf(line)]) ?? "";
}

/** How many pieces are charged. */
export const countCharged = (lines: CartLines): number =>
  activeLines(lines).reduce((sum, { qty }) => sum + qty, 0);

/** How many pieces of a dish are charged, on all of its lines. */
export function countDish(lines: CartLines, id: string): number {
  return countCharged(lines.filter((line) => line.id === id));
}

type Dish = { id: string; name: string; price: number };

/** One more of the dish. What was voided stays so: bringing it back is up to a supervisor. */
export function addMenuItem(lines: CartLines, { id, name, price }: Dish): CartLines {
  if (countDish(lines, id) === 0) {
    return [...lines, { id, name, basePrice: price, qty: 1, modifiers: [], discount: 0 }];
  }
  return stepLine(lines, keyOfDish(lines, id), 1);
}

/** One more or one less; less than one piece is no line. */
export function stepLine(lines: CartLines, key: string, by: 1 | -1): CartLines {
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

export function voidLine(lines: CartLines, key: string, voided: boolean): CartLines {
  return changeLine(lines, key, ({ voided: before, ...line }) =>
    voided ? { ...line, voided } : line,
  );
}

/** A line without a note has none, not an empty one. */
function withEdit(line: CartLine, { discount, ...edit }: LineEdit): CartLine {
  const agreed = discount === undefined ? line : withDiscount(line, discount);
  const { note, ...rest } = { ...agreed, ...edit };
  return note ? { ...rest, note } : rest;
}

/** In place of whatever was agreed on before. */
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
    return changed ? [cutDiscount(changed)] : [];
  });
}

/**
 * A discount above the line's worth would take off what others ordered. What was agreed on comes back as soon as it
 * fits again.
 */
export function cutDiscount(line: CartLine): CartLine {
  const worth = unitPrice(line) * line.qty;
  const agreed = line.agreedDiscount ?? line.discount ?? 0;
  if (agreed > worth) return { ...line, discount: worth, agreedDiscount: agreed };
  return line.agreedDiscount === undefined ? line : withDiscount(line, agreed);
}

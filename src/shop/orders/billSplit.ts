import { readTypedAmount } from "../../base/money/typedAmount";
import { roundHalfUp } from "../../base/rounding";
import { whatCounts } from "../../base/whatCounts";
import type { Charges } from "../sales/billRecords";
import { type CartLine, itemTotal } from "../sales/cartLine";
import type { GroupPaid } from "../sales/groupPaid";

/** A bill that its guests pay in parts, one after the other. */
export type Split = {
  /** Evenly, by item, or by typed amounts. */
  mode: "none" | "rata" | "item" | "nominal";
  count: number;
  /** Marked by hand. */
  paid: readonly boolean[];
  /** Which part pays a line, by the id of the line. */
  partOf: Readonly<Record<string, number>>;
  /** The amounts as typed. */
  typed: readonly string[];
};

export const PART_COUNTS = [2, 3, 4] as const;

/** Another count begins anew, but for the mode. */
export function splitInto(
  count: number,
  lines: readonly CartLine[],
  mode: Split["mode"] = "none",
): Split {
  return {
    mode,
    count,
    paid: Array(count).fill(false),
    typed: Array(count).fill(""),
    partOf: Object.fromEntries(lines.map(({ id }, index) => [id, index % count])),
  };
}

/** A tap hands the line to the next guest. */
export function moveOn<S extends Pick<Split, "count" | "partOf">>(split: S, id: string): S {
  const part = ((split.partOf[id] ?? 0) + 1) % split.count;
  return { ...split, partOf: { ...split.partOf, [id]: part } };
}

/** What each part comes to. By item, parts add up to the lines, and not to the total. */
export function partAmounts(split: Split, lines: readonly CartLine[], total: number): number[] {
  const { mode, count, partOf, typed } = split;
  const each = Math.floor(total / count);
  const left = total - each * count;
  return Array.from({ length: count }, (_, part) => {
    if (mode === "nominal") return readTypedAmount(typed[part] ?? "");
    if (mode !== "item") return part < left ? each + 1 : each;
    const own = lines.filter(({ id }) => partOf[id] === part);
    return own.reduce((sum, line) => sum + itemTotal(line), 0);
  });
}

/** What a part carries of the bill's charges. Each share is rounded for itself. */
export function splitShareCtx(charges: Partial<Charges>, part: number, total: number) {
  if (total <= 0 || part <= 0) return {};
  const shares = Object.entries(charges).map(([name, amount]) => [
    name,
    roundHalfUp((amount * part) / total),
  ]);
  return whatCounts<Partial<Charges>>(Object.fromEntries(shares));
}

/** Nobody pays more than is still owed, whatever the parts were before. */
export function amountDue(
  part: number,
  total: number,
  { paidTotal }: Pick<GroupPaid, "paidTotal">,
) {
  return total > 0 ? Math.min(part, total - paidTotal) : part;
}

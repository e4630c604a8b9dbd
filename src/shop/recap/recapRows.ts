import { readWhole } from "../../base/reading";

/** One row of a list in the recap. `trx`: the number of sales, or of a voucher's uses. */
export type RecapRow = { nama: string; trx: number; total: number };

export function addToRow(
  groups: Map<string, RecapRow>,
  nama: string,
  trx: number,
  total: number,
): void {
  const group = groups.get(nama) ?? { nama, trx: 0, total: 0 };
  groups.set(nama, { nama, trx: group.trx + trx, total: group.total + total });
}

/** Rounds the totals to whole amounts, and sorts the rows: the highest total comes first. */
export const sortRows = (groups: Map<string, RecapRow>): RecapRow[] =>
  [...groups.values()]
    .map((group) => ({ ...group, total: readWhole(group.total) }))
    .sort((a, b) => b.total - a.total);

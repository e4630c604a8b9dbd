import { compareNames } from "../../base/compareNames";
import { initDb, query, type Statements } from "../../base/db/database";
import { canonTableNo, distinguishVips } from "./floorPlan";
import { tableStateOf } from "./tableStates";

export type TableRow = {
  id: string;
  /** The number as the merchant writes it, trimmed; the id where there is none. */
  number: string;
  section: string;
  seats: number;
  /** The stored word. */
  status: string;
  /** null: changed on this device, and the backend hasn't taken it. */
  syncDate: string | null;
  /** The same for tables that are merged with each other. It says nothing about others. */
  joined: string;
  /** The backend's own word for its state, as it was last heard; empty when that can't be told. */
  statusThere: string;
};

type Stored = Record<
  "id" | "tableNo" | "sectionId" | "status" | "syncDate" | "joined" | "statusThere",
  string | null
> & { capacity: number | string | null };

/** All tables by number, A2 before A10. Within a transaction, pass its handle. */
export async function listTables(on?: Statements): Promise<TableRow[]> {
  if (!on) await initDb();
  const sql = `SELECT id, tableNo, sectionId, capacity, status, syncDate, joined, statusThere
    FROM ms_table`;
  const rows = await (on ? on.query<Stored>(sql) : query<Stored>(sql));
  const tables = rows
    .map(({ id, tableNo, sectionId, capacity, status, syncDate, joined, statusThere }) => ({
      id: id ?? "",
      number: tableNo?.trim() || id?.trim() || "",
      section: sectionId?.trim() ?? "",
      seats: Number(capacity) || 0,
      status: status ?? "",
      syncDate,
      joined: joined ?? "",
      statusThere: statusThere ?? "",
    }))
    .sort(byNumber);
  distinguishVips(tables);
  return tables;
}

export function byNumber(a: { number: string }, b: { number: string }): number {
  return compareNames(a.number, b.number);
}

/** By the number that people see, then by the id, and last by the canonical number. */
export function findTable<T extends Pick<TableRow, "id" | "number">>(
  tables: readonly T[],
  reference: string,
): T | undefined {
  const wanted = reference.trim();
  if (wanted === "") return undefined;
  return (
    tables.find(({ number }) => number === wanted) ??
    tables.find(({ id }) => id === wanted) ??
    tables.find(({ number }) => canonTableNo(number) === canonTableNo(wanted))
  );
}

/** Those whose guests sit together, the table itself too; none when the device doesn't know it. */
export function mergedWith(tables: readonly TableRow[], reference: string): TableRow[] {
  const table = findTable(tables, reference);
  if (!table) return [];
  const isMerged = ({ status }: TableRow) => tableStateOf(status) === "gabung";
  if (!isMerged(table) || table.joined === "") return [table];
  return tables.filter((each) => isMerged(each) && each.joined === table.joined);
}

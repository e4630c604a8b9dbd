import { compareNames } from "../../base/compareNames";
import { initDb, query, type Statements } from "../../base/db/database";
import { isSameTable, setTableNumbers } from "./tableNumbers";
import { tableStateOf } from "./tableStates";

export type TableRow = {
  id: string;
  /**
   * The number as the merchant writes it, without spaces around it. If there is none, this is the
   * id.
   */
  number: string;
  section: string;
  seats: number;
  /** The state as it is stored. `tableStateOf` reads it. */
  status: string;
  /**
   * null if this device has changed the table, and the backend has neither accepted nor refused the
   * change yet.
   */
  syncDate: string | null;
  /**
   * The same value for all tables that are merged with each other. For other tables, it has no
   * meaning.
   */
  joined: string;
  /**
   * The state that the table last had in the backend, as far as this device knows. `tableStateOf`
   * reads it. Empty if it isn't known.
   */
  statusThere: string;
};

type StoredTable = Record<
  "id" | "tableNo" | "sectionId" | "status" | "syncDate" | "joined" | "statusThere",
  string | null
> & { capacity: number | string | null };

/**
 * Loads all tables, sorted by number: A2 before A10. Inside a transaction, pass its handle as `on`.
 */
export async function listTables(on?: Statements): Promise<TableRow[]> {
  if (!on) await initDb();
  const sql = `SELECT id, tableNo, sectionId, capacity, status, syncDate, joined, statusThere
    FROM ms_table`;
  const rows = await (on ? on.query<StoredTable>(sql) : query<StoredTable>(sql));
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
  setTableNumbers(tables.map(({ number }) => number));
  return tables;
}

export function byNumber(a: { number: string }, b: { number: string }): number {
  return compareNames(a.number, b.number);
}

/**
 * Finds a table by its exact number, else by its canonical number (`canonTableNo`), else by its id.
 * The id comes last: older bookings have table 1-1 as "11", which may also be the id of another one.
 */
export function findTable<T extends Pick<TableRow, "id" | "number">>(
  tables: readonly T[],
  reference: string,
): T | undefined {
  const wanted = reference.trim();
  if (wanted === "") return undefined;
  return (
    tables.find(({ number }) => number === wanted) ??
    tables.find(({ number }) => isSameTable(number, wanted)) ??
    tables.find(({ id }) => id === wanted)
  );
}

/**
 * Lists the tables that are merged with this one, and this one too. Returns an empty list if the
 * device doesn't have the table.
 */
export function listMergedTables(tables: readonly TableRow[], reference: string): TableRow[] {
  const table = findTable(tables, reference);
  if (!table) return [];
  const isMerged = ({ status }: TableRow) => tableStateOf(status) === "gabung";
  if (!isMerged(table) || table.joined === "") return [table];
  return tables.filter((each) => isMerged(each) && each.joined === table.joined);
}

import { FLOOR_PLAN } from "./floorPlan";
import { listTables, type TableRow } from "./tableRows";

/** A table that guests can be given. */
type KnownTable = Pick<TableRow, "number" | "section" | "seats" | "status">;

/** The merchant's tables, or the usual ones on a device that knows none. By number; never fails. */
export async function loadKnownTables(): Promise<readonly KnownTable[]> {
  const tables = await listTables().catch(() => []);
  if (tables.length === 0) return FLOOR_PLAN.map((table) => ({ ...table, status: "" }));
  return tables.map((table) => ({ ...table, section: table.section || "Dalam" }));
}

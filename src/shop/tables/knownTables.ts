import { FLOOR_PLAN } from "./floorPlan";
import { listTables, type TableRow } from "./tableRows";

/** One of the merchant's tables, or a built-in one. */
type KnownTable = Pick<TableRow, "number" | "section" | "seats" | "status">;

/**
 * Loads the merchant's tables, sorted by number. Returns the built-in tables if this device has
 * none, or if they can't be read. Never rejects.
 */
export async function loadKnownTables(): Promise<readonly KnownTable[]> {
  const tables = await listTables().catch(() => []);
  if (tables.length === 0) return FLOOR_PLAN.map((table) => ({ ...table, status: "" }));
  return tables.map((table) => ({ ...table, section: table.section || "Dalam" }));
}

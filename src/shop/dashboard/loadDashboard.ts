import { initDb, query, queryFirst } from "../../base/db/database";
import { readRecord, readWhole } from "../../base/reading";
import { getJSON } from "../../base/store";
import { getBranchId } from "../../session/binding";
import { STOCK_OPTIONS_KEY } from "../posConfig/keys";
import { findCurrentShift, isShiftOpen, type Shift } from "../shifts/shiftLog";
import { tableStateOf } from "../tables/tableStates";
import { loadSalesFigures, lowStockLimit, type SalesFigures } from "./salesFigures";

export type TableCell = { id: string; s: "busy" | "res" | "free" };

export type LowStock = { id: string; name: string; left: number };

export type Dashboard = SalesFigures & {
  /** null while there never was one. */
  shift: { open: boolean; clockIn: string | null; cash: number } | null;
  tables: TableCell[];
  lowStock: LowStock[];
  members: number;
};

/** How the shop is doing, from what the device knows. Rejects when the database can't be read. */
export async function loadDashboard(): Promise<Dashboard> {
  await initDb();
  const figures = await loadSalesFigures();
  const shift = await findCurrentShift();
  return {
    ...figures,
    shift: shift && toCard(shift),
    tables: await loadTables(),
    lowStock: await loadLowStock(),
    members: await countMembers(),
  };
}

function toCard(shift: Shift): Dashboard["shift"] {
  const { clockIn, cashInDrawer } = shift;
  return { open: isShiftOpen(shift), clockIn, cash: readWhole(cashInDrawer) };
}

async function countMembers(): Promise<number> {
  return (await queryFirst<{ n: number }>("SELECT COUNT(*) AS n FROM ms_member"))?.n ?? 0;
}

const CELLS = { terisi: "busy", gabung: "busy", dipesan: "res", kosong: "free" } as const;

async function loadTables(): Promise<TableCell[]> {
  const rows = await query<Record<"id" | "tableNo" | "status", string | null>>(
    "SELECT id, tableNo, status FROM ms_table LIMIT 60",
  );
  return rows.map(({ id, tableNo, status }) => ({
    id: tableNo || id || "",
    s: CELLS[tableStateOf(status)],
  }));
}

async function loadLowStock(): Promise<LowStock[]> {
  const options = readRecord(await getJSON<unknown>(STOCK_OPTIONS_KEY));
  const rows = await query<{ menuId: string | null; menuName: string | null; qty: number }>(
    `SELECT stock.menuId, menu.menuName, stock.qty FROM ms_branchmenu AS stock
     LEFT JOIN ms_menu AS menu ON menu.id = stock.menuId
     WHERE stock.branchId = ? AND stock.flagSoldOut = 0 AND stock.qty <= ?
     ORDER BY stock.qty LIMIT 5`,
    [getBranchId(), lowStockLimit(options.lowLimit)],
  );
  return rows.map(({ menuId, menuName, qty }) => ({
    id: menuId ?? "",
    name: menuName || menuId || "-",
    left: readWhole(qty),
  }));
}

import { initDb, query, queryFirst } from "../../base/db/database";
import { readRecord, readWhole } from "../../base/reading";
import { getJSON } from "../../base/store";
import { getBranchId } from "../../session/binding";
import { findNewestShiftOfDevice, findOpenOrNewestShift, isShiftOpen } from "../drawer/shiftLog";
import { STOCK_OPTIONS_KEY } from "../posConfig/keys";
import { tableStateOf } from "../tables/tableStates";
import { loadSalesFigures, lowStockLimit, type SalesFigures } from "./salesFigures";

export type DashboardTable = { id: string; s: "busy" | "res" | "free" };

export type LowStockDish = { id: string; name: string; left: number };

export type Dashboard = SalesFigures & {
  /**
   * This till's open shift, else its last one; null if it had none in this branch. `cash`: the cash
   * in the drawer when the shift began.
   */
  shift: { open: boolean; openedAt: string | null; cash: number } | null;
  tables: DashboardTable[];
  lowStock: LowStockDish[];
  members: number;
};

/** Loads the dashboard's figures from this device's data. Rejects if the database fails. */
export async function loadDashboard(): Promise<Dashboard> {
  await initDb();
  const figures = await loadSalesFigures();
  return {
    ...figures,
    shift: await loadShift(),
    tables: await loadTables(),
    lowStock: await loadLowStock(),
    members: await countMembers(),
  };
}

async function loadShift(): Promise<Dashboard["shift"]> {
  const current = await findOpenOrNewestShift();
  const open = current !== null && isShiftOpen(current);
  const shift = open ? current : await findNewestShiftOfDevice();
  return shift && { open, openedAt: shift.clockIn, cash: readWhole(shift.cashInDrawer) };
}

async function countMembers(): Promise<number> {
  return (await queryFirst<{ n: number }>("SELECT COUNT(*) AS n FROM ms_member"))?.n ?? 0;
}

const CELL_STATES = { terisi: "busy", gabung: "busy", dipesan: "res", kosong: "free" } as const;

async function loadTables(): Promise<DashboardTable[]> {
  const rows = await query<Record<"id" | "tableNo" | "status", string | null>>(
    "SELECT id, tableNo, status FROM ms_table LIMIT 60",
  );
  return rows.map(({ id, tableNo, status }) => ({
    id: tableNo || id || "",
    s: CELL_STATES[tableStateOf(status)],
  }));
}

async function loadLowStock(): Promise<LowStockDish[]> {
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

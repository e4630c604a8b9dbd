import { run } from "../../base/db/database";
import { DEMO_BRANCH_ID, DEMO_BRANCH_NAME } from "../../base/seedIds";
import { insertMissingRows } from "./insertMissingRows";

export const KITCHEN_STATION_ID = "st-dapur";
/** The printer station at the till. It also prints the demo shop's drinks. */
export const CASHIER_STATION_ID = "st-kasir";

/** The accounts on which expenses are booked. */
const EXPENSE_ACCOUNTS = {
  "coa-operasional": "Operasional",
  "coa-bahan-baku": "Bahan Baku",
  "coa-gaji": "Gaji",
  "coa-utilitas": "Utilitas",
  "coa-sewa": "Sewa",
  "coa-lainnya": "Lainnya",
};

const SETTINGS = [
  ["Branch", "Name", DEMO_BRANCH_NAME, DEMO_BRANCH_ID],
  ["Branch", "Currency", "IDR", "id"],
  ["Rounding", "Mode", "NEAREST", "NEAREST|UP|DOWN"],
  ["Rounding", "NearestValue", "100", "rupiah"],
  ["Service", "Charge", "5", "persen eksklusif"],
] as const;

/** Writes the expense accounts, settings and printer stations that every shop starts with. */
export async function seedShopDefaults(now: string): Promise<void> {
  await insertMissingRows([
    {
      table: "ms_coa",
      rows: Object.entries(EXPENSE_ACCOUNTS).map(([id, coaName]) => ({
        id,
        coaName,
        coaType: "expense",
        flagActive: 1,
      })),
    },
    {
      table: "ms_setting",
      key: ["key1", "key2"],
      rows: SETTINGS.map(([key1, key2, value1, value2]) => ({
        key1,
        key2,
        value1,
        value2,
        syncDate: now,
      })),
    },
    {
      table: "ms_station",
      rows: [
        { id: KITCHEN_STATION_ID, stationName: "Dapur", flagDefault: 1 },
        { id: CASHIER_STATION_ID, stationName: "Kasir", flagDefault: 0 },
      ].map((station) => ({ ...station, flagActive: 1, syncDate: now })),
    },
  ]);
  // Dishes without a station would never be printed.
  await run("UPDATE ms_menu SET stationId = ? WHERE COALESCE(stationId, '') = ''", [
    KITCHEN_STATION_ID,
  ]);
}

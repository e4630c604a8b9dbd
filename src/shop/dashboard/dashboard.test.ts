import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setTerminal } from "../../session/binding";
import { compact } from "./compact";
import { loadDashboard } from "./loadDashboard";
import { averageSale, lowStockLimit, salesGrowthPercent, sumSalesByDay } from "./salesFigures";

test("each sale counts for its day by the device's calendar, with or without a time zone", () => {
  const days = ["2026-02-24", "2026-02-25", "2026-02-26", "2026-02-27", "2026-02-28", "2026-03-01"];
  const dayOf = (offset: number) => [...days, "2026-03-02"][6 + offset] ?? "";
  const sale = (salesDate: string, grandTotal: number) => ({ salesDate, grandTotal });
  const { today, yesterday, week } = sumSalesByDay(
    [
      sale("2026-03-01T23:59:59.000Z", 100_000),
      sale("2026-03-02T00:00:00.000Z", 150_000),
      sale("2026-03-02T08:00:00", 25_050),
      sale("2026-03-02 09:00:00", 0),
    ],
    dayOf,
  );
  expect(today).toEqual({ total: 175_050, trx: 3 });
  expect(averageSale(today)).toBe(58_350);
  expect(salesGrowthPercent(yesterday, today)).toBe(75);
  expect(salesGrowthPercent({ total: 0, trx: 0 }, today)).toBeNull();
  expect(week.map(({ label, t }) => `${label} ${t}`).slice(4)).toEqual([
    "28/02 0",
    "01/03 100000",
    "02/03 175050",
  ]);
});

test.each([
  [950, "950", "950"],
  [12_500, "12,5 rb", "12.5 k"],
  [999_950, "1000 rb", "1000 k"],
  [1_250_000, "1,3 jt", "1.3 m"],
  [2_000_000, "2 jt", "2 m"],
])("the short form of %d", (amount, id, en) => {
  setLang("id");
  expect(compact(amount)).toBe(id);
  setLang("en");
  expect(compact(amount)).toBe(en);
});

test.each([
  [undefined, 5],
  ["0", 5],
  ["x", 5],
  ["7.6", 8],
  [-3, 0],
])("the setting %j as the limit for a low stock", (stored, limit) => {
  expect(lowStockLimit(stored)).toBe(limit);
});

test("the dashboard shows this device's open shift, else its last one, but none from the backend", async () => {
  setTerminal({ terminalCode: "KMGKSR1", branchId: "B001", branchName: "" });
  await initDb();
  const add = (id: string, clockIn: string, end: string, status: string) =>
    exec(`INSERT INTO tr_shiftlog (id, branchId, terminalId, clockIn, clockOut, cashInDrawer, status)
      VALUES ('${id}', 'B001', 'KMGKSR1', '${clockIn}', ${end}, 300000, '${status}')`);
  const shift = async () => (await loadDashboard()).shift;
  await add("pulled", "2026-12-23 14:27:00", "'2026-12-23 21:00:00'", "CLOSED");
  expect(await shift()).toBeNull();
  await add("past", "2026-12-22T01:00:00Z", "'2026-12-22T09:00:00Z'", "closed");
  expect(await shift()).toMatchObject({ open: false, openedAt: "2026-12-22T01:00:00Z" });
  await add("now", "2026-12-24T01:00:00Z", "NULL", "open");
  expect(await shift()).toEqual({ open: true, openedAt: "2026-12-24T01:00:00Z", cash: 300_000 });
});

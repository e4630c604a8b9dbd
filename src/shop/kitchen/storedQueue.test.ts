import { exec, initDb, run } from "../../base/db/database";
import { DAY_MS } from "../../base/time/days";
import { loadFirstPromotionText, loadPromotionSlides } from "../displays/shownPromotions";
import { loadNewestOpenSale, loadStoredQueue, recordCalledNumber } from "./storedQueue";

beforeAll(initDb);
beforeEach(async () => {
  for (const table of ["tr_saleshead", "tr_salesmenu", "tr_kitchenticket", "ms_promotion"]) {
    await exec(`DELETE FROM ${table}`);
  }
});

const MINUTE_MS = 60_000;
const noon = new Date().setHours(12, 0, 0, 0);
const setMinute = (minute: number) =>
  jest.spyOn(Date, "now").mockReturnValue(noon + minute * MINUTE_MS);
beforeEach(() => void setMinute(5));
afterEach(() => jest.restoreAllMocks());

async function sell(salesNum: string, status: string, ticket?: string, at = noon): Promise<void> {
  const time = new Date(at).toISOString();
  await run(
    `INSERT INTO tr_saleshead
       (salesNum, client_id, branchId, terminalId, status, grandTotal, salesDate, createdAt)
     VALUES (?1, 'c-' || ?1, 'B001', 'K01', ?2, 34000, ?3, ?3)`,
    [salesNum, status, time],
  );
  if (!ticket) return;
  await run(
    `INSERT INTO tr_kitchenticket (id, salesNum, status, updatedAt)
     VALUES ('kt-' || ?1, ?1, ?2, ?3)`,
    [salesNum, ticket, time],
  );
}

const loadQueue = (since?: number) => loadStoredQueue("B001", 12, since);

test("guests wait until the kitchen has served them, and yesterday's orders aren't listed", async () => {
  await sell("S1", "void");
  await sell("S2", "open");
  await sell("S3", "paid", "Selesai");
  await sell("S4", "paid", "Selesai", noon - DAY_MS);
  await sell("S5", "open", undefined, noon - DAY_MS);
  expect(await loadQueue()).toEqual({ preparing: ["S2"], ready: ["S3"] });
  // The till has moved to another branch.
  expect(await loadStoredQueue("B002", 12)).toEqual({ preparing: [], ready: [] });
  await run("UPDATE tr_kitchenticket SET status = 'Diproses'");
  expect(await loadQueue()).toEqual({ preparing: ["S2", "S3"], ready: [] });
  await run("UPDATE tr_saleshead SET tableNo = 'A1'");
  expect(await loadQueue()).toEqual({ preparing: ["A1"], ready: [] });
});

test("a number is ready when all its tickets are served, and void tickets don't count", async () => {
  await sell("S1", "paid", "Selesai");
  const addTicket = (status: string) =>
    run("INSERT INTO tr_kitchenticket (id, salesNum, status, createdAt) VALUES (?, 'S1', ?, '1')", [
      `kt-moved-${status}`,
      status,
    ]);
  await addTicket("Batal");
  expect(await loadQueue()).toEqual({ preparing: [], ready: ["S1"] });
  await addTicket("Diproses");
  expect(await loadQueue()).toEqual({ preparing: ["S1"], ready: [] });
  await run("UPDATE tr_kitchenticket SET status = 'Batal'");
  expect(await loadQueue()).toEqual({ preparing: [], ready: [] });
});

test("the guest who has waited longest is listed first, and numbers disappear after some time", async () => {
  for (const minute of [0, 2, 1])
    await sell(`N${minute}`, "paid", "Baru", noon + minute * MINUTE_MS);
  expect(await loadQueue()).toEqual({ preparing: ["N0", "N1", "N2"], ready: [] });
  recordCalledNumber("N1");
  setMinute(8);
  recordCalledNumber("N0");
  expect(await loadQueue()).toEqual({ preparing: ["N2"], ready: ["N0", "N1"] });
  // Earlier changes are already in the queue that the backend has sent.
  expect(await loadQueue(noon + 6 * MINUTE_MS)).toEqual({ preparing: [], ready: ["N0"] });
  setMinute(16);
  expect(await loadQueue()).toEqual({ preparing: ["N2"], ready: ["N0"] });
  setMinute(70);
  expect(await loadQueue()).toEqual({ preparing: [], ready: [] });
});

test("a display shows the newest unpaid order of its till, with extras in the prices", async () => {
  await sell("S1", "open");
  await run(`INSERT INTO tr_salesmenu (id, salesNum, menuName, qty, price, subtotal) VALUES
    ('l1', 'S1', 'Kopi', 2, 14000, 34000), ('l2', 'S1', 'Teh', 0, 9000, 0)`);
  await run(`INSERT INTO tr_salesmenuextra (id, salesMenuId, salesNum, extraName, qty, price)
    VALUES ('e1', 'l1', 'S1', 'Susu', 2, 3000)`);
  await run("UPDATE tr_saleshead SET grandTotal = 31000, serviceCharge = 1000");
  expect(await loadNewestOpenSale("B001", "K01")).toEqual({
    ticket: "S1",
    clientId: "c-S1",
    total: 31_000,
    discount: 4000,
    due: 31_000,
    isPaid: false,
    lines: [{ name: "Kopi", qty: 2, price: 17_000 }],
  });
  expect(await loadNewestOpenSale("B001", "K02")).toBeNull();
});

test("displays show only valid promotions, and a percentage with its sign", async () => {
  await run(`INSERT INTO ms_promotion (id, promoCode, promoName, promoType, value, validTo, flagActive)
    VALUES (1, 'OLD', 'Lama', 'nominal', 5000, '2020-01-01 00:00:00', 1),
      (2, 'NGOPI25', 'Ngopi', 'percent', 25, '', 1), (3, 'OFF', 'Mati', 'percent', 5, NULL, 0),
      (4, 'HEMAT', NULL, 'nominal', 5000, NULL, 1), (5, 'NAMELESS', '', 'nominal', 5000, NULL, 1)`);
  expect(await loadFirstPromotionText()).toBe("NGOPI25 · Ngopi (25%)");
  expect((await loadPromotionSlides()).map(({ code }) => code)).toEqual(["HEMAT", "NGOPI25"]);
});

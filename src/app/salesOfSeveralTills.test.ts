/*
 * Checks that a sale is refunded, stored and counted in the drawer once, even when another till
 * has voided it or the backend has numbered it differently. Sales are made through this till's own
 * writer and pushed to a demo backend. The other till is played either by direct requests with
 * another sign-in and terminal code, or by emptying this device and pulling the sales back. The
 * backend runs for the whole file and keeps earlier sales, so tests find theirs by number.
 * `wording.isOther` is shared too, so it has to be set before each test.
 */
import { renderHook } from "@testing-library/react-native";
import type { DemoBackend } from "../../demo/backend";
import { wording } from "../../demo/otherWords";
import { connectTill } from "../../tests/unit/device";
import { waitUntilQuiet } from "../../tests/unit/waitUntilQuiet";
import { keepOnlyItems } from "../backend/outbox/outbox";
import { setWatermark } from "../backend/outbox/syncState";
import { exec, initDb, query } from "../base/db/database";
import { uuidv7 } from "../base/ids";
import { usePullBeforeRefund } from "../screens/history/usePullBeforeRefund";
import type { SaleInput } from "../shop/sales/saleInput";
import { saveAndQueueSale } from "../shop/sales/saleWriter";
import { calculateExpectedCash, loadShiftCash } from "../shop/shifts/shiftCash";
import { planRefunds } from "../shop/voids/refunds";
import { loadSaleToVoid } from "../shop/voids/saleToVoid";
import { planVoid } from "../shop/voids/voidPlan";
import { pullMaster } from "../sync/pull/pullMaster";
import { pushUntilEmpty } from "../sync/push/pushUntilEmpty";
import { handleLiveMessage } from "./notices";

/**
 * Only the three tables of sales are emptied. Shifts, vouchers, watermarks and the backend's own
 * books keep what earlier tests left there.
 */
const DELETE_SALES =
  "DELETE FROM tr_saleshead; DELETE FROM tr_salesmenu; DELETE FROM tr_salespayment";

let backend: DemoBackend;
beforeAll(async () => {
  backend = await connectTill();
  await initDb();
});
beforeEach(() => exec(DELETE_SALES));
afterAll(() => backend.close());

/**
 * Sells two dishes for 110,000 in cash, and returns the sale's number. `changes`: fields in which
 * the sale differs.
 */
async function sell(changes: Partial<SaleInput> = {}): Promise<string> {
  const items = [
    { id: "custom-1", name: "Tumpeng", basePrice: 60_000, qty: 1 },
    { id: "12", name: "Es Teler", basePrice: 25_000, qty: 2 },
  ];
  // The total has to fit the items: 60,000 + 2 × 25,000 = 110,000. `changes` is spread last below,
  // so a test that passes another `grandTotal` replaces this one without touching the items.
  const sale = { method: "Tunai", clientId: uuidv7(), grandTotal: 110_000, items };
  const { salesNum } = await saveAndQueueSale({ ...sale, ...changes });
  // The sale must have been sent before its number is returned, because `refundAll` looks it up
  // among the backend's orders.
  await pushUntilEmpty();
  return salesNum;
}

/** Deletes the sales here and pulls them, so that this device becomes another till. */
async function becomeOtherTill(): Promise<void> {
  await exec(DELETE_SALES);
  // The watermark is reset before the pull, since the sales that were just deleted are to come in
  // again.
  await setWatermark("sales", { pull: "" });
  await pullMaster(["sales"]);
}

/**
 * Sends as another user at another terminal. A refusal comes back as false instead of being
 * thrown, which lets `refundAll` try a second way.
 */
async function postFromOtherTill(path: string, body: object): Promise<boolean> {
  const headers = {
    authorization: `Bearer ${backend.signIn("bima").accessToken}`,
    "content-type": "application/json",
    "x-terminal-code": "KMGBAR1",
  };
  const options = { method: "POST", headers, body: JSON.stringify(body) };
  return (await fetch(`${backend.url}/${path}`, options)).ok;
}

/**
 * Tries to void the whole order first and asks for a refund only if the backend refuses that. The
 * second answer isn't checked: if it failed, the refund that this till offers afterwards would
 * still be the full amount.
 */
async function refundAll(no: string): Promise<void> {
  const orderId = backend.merchant.orders.find(({ orderNumber }) => orderNumber === no)?.id;
  const order = { orderId, pin: "111222", reason: "Cold" };
  const isVoid = await postFromOtherTill(`api/merchant/orders/${orderId}/void`, order);
  if (!isVoid) await postFromOtherTill("api/merchant/orders/pos/refund", order);
}

async function refundOneDish(no: string): Promise<void> {
  // One of the two glasses of Es Teler, so 25,000 of the 110,000 is refunded.
  const voidLines = [{ id: "12", qty: 1 }];
  await postFromOtherTill("order/finish", { action: "void", no, voidLines, client_id: no });
}

/** What the void dialog of this till would refund. */
async function readOfferedRefund(salesNum: string): Promise<number> {
  // What the hook returns is awaited, so the sale is read from the database only after that has
  // settled.
  await renderHook(() => usePullBeforeRefund(salesNum)).result.current;
  const sale = await loadSaleToVoid(salesNum);
  if (!sale) throw new Error("The sale isn't stored.");
  // A plan without refunds adds up to 0, which is what the tests expect once everything has been
  // refunded elsewhere.
  return planRefunds(sale, planVoid(sale)).reduce((sum, { amount }) => sum + amount, 0);
}

describe.each([
  ["the usual words", false],
  ["other words", true],
])("a backend with %s", (_words, isOther) => {
  beforeEach(() => {
    // Set in a hook and not in the body of `describe`, because Jest runs all those bodies before
    // the first test, and the last value would then hold for both rounds.
    wording.isOther = isOther;
  });

  // The last column is what this till may still refund: nothing after a full refund, or 110,000 −
  // 25,000 = 85,000 after one dish.
  test.each([
    ["this till", "all of it", refundAll, 0],
    ["this till", "one dish", refundOneDish, 85_000],
    ["another till", "all of it", refundAll, 0],
    ["another till", "one dish", refundOneDish, 85_000],
  ])(
    "of a sale made on %s, %s is refunded only once",
    async (seller, _part, refundElsewhere, left) => {
      const salesNum = await sell();
      // From here on the device knows the sale only from the pull, no longer from its own writing.
      if (seller === "another till") await becomeOtherTill();
      expect(await readOfferedRefund(salesNum)).toBe(110_000);
      await refundElsewhere(salesNum);
      expect(await readOfferedRefund(salesNum)).toBe(left);
    },
  );

  test("a sale that the backend has stored under another number is stored here once, with its own total", async () => {
    const sales = backend.merchant.books.sales.filter(({ branchId }) => branchId === "B001");
    // A smaller total than 110,000 makes a mix-up visible: if the other sale's values were stored
    // under this number, the total below would differ.
    const other = sales.findLast(({ total }) => total < 110_000);
    const salesNum = await sell({ salesNum: other?.orderNumber });
    await setWatermark("sales", { pull: "" });
    await pullMaster(["sales"]);
    const numberThere = backend.merchant.orders.at(-1)?.orderNumber ?? "";
    // Makes sure that the backend did choose another number. Otherwise the query below would look
    // for the same number twice and prove nothing.
    expect(numberThere).not.toBe(salesNum);
    // Asks for both numbers, so a second copy stored under the backend's number would appear as an
    // extra row.
    const sold = "SELECT salesNum, grandTotal FROM tr_saleshead WHERE salesNum IN (?, ?)";
    expect(await query(sold, [salesNum, numberThere])).toEqual([{ salesNum, grandTotal: 110_000 }]);
  });
});

test("after a live message about another till's void of a sale with a voucher, the refund doesn't count for this till's drawer", async () => {
  wording.isOther = false;
  await exec(`INSERT INTO tr_shiftlog (id, branchId, status, clockIn, cashInDrawer)
    VALUES ('shift', 'B001', 'open', '2026-01-01', 100000)`);
  await pullMaster(["voucher"]);
  const voucher = { voucherCode: "TEMAN15", discountTotal: 15_000 };
  // 110,000 less the voucher's 15,000 is 95,000.
  const salesNum = await sell({ ...voucher, grandTotal: 95_000 });
  await refundAll(salesNum);
  handleLiveMessage({ type: "ORDER_STATUS", payload: { salesNum, status: "VOID" } });
  await waitUntilQuiet(backend);
  expect((await loadSaleToVoid(salesNum))?.status).toBe("void");
  // 100,000 at the start of the shift + 95,000 from the sale. If the other till's refund were
  // taken off here, only 100,000 would be left.
  expect(calculateExpectedCash(await loadShiftCash())).toBe(195_000);
});

test("another till's void of a sale arrives if the backend had the sale already when it was sent under another number", async () => {
  wording.isOther = false;
  // Both refusals are prepared before the sale, because `sell` pushes it at once.
  for (const code of ["SALE_DISPLAY_CONFLICT", "DUPLICATE_CLIENT_ID"])
    backend.answerNext("POST api/merchant/orders/pos", { status: 409, body: { code } });
  const salesNum = await sell();
  keepOnlyItems([]);
  await exec("DELETE FROM tr_kvoprocessqueue");
  await setWatermark("sales", { pull: "" });
  // The answer names the sale by this till's number and has nothing but its status, which the
  // stored sale must take over.
  backend.answerNext("GET main/get-sales", { body: [{ salesNum, status: "VOID" }] });
  await pullMaster(["sales"]);
  expect((await loadSaleToVoid(salesNum))?.status).toBe("void");
});

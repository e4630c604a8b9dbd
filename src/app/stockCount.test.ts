/*
 * Checks which counted stock reaches the backend when counts, pulls and sales overlap. Dishes are
 * changed in the local database, sent with `pushStockCount` and compared with the backend's first
 * stock count. The steps build on each other, because database and backend are kept throughout the
 * file.
 */
import type { DemoBackend } from "../../demo/backend";
import { connectTill } from "../../tests/unit/device";
import { createTransactionOutbox } from "../backend/outbox/transactionOutbox";
import { run, withTransaction } from "../base/db/database";
import { returnToStock } from "../shop/sales/saleLines";
import { pushStockCount } from "../shop/stock/pushStockCount";
import { loadStockItems, persistItemStock } from "../shop/stock/stockItems";
import { pullMaster } from "../sync/pull/pullMaster";

let backend: DemoBackend;
beforeAll(async () => {
  backend = await connectTill();
});
afterAll(() => backend.close());

const stockOf = async (dish: string) =>
  (await loadStockItems()).find(({ name }) => name === dish)?.stock;

/**
 * `step` is added to the stock shown at that moment, which a pull may have replaced. An unknown
 * dish is passed over silently.
 */
async function changeStock(dish: string, step: number): Promise<void> {
  const item = (await loadStockItems()).find(({ name }) => name === dish);
  if (item) await persistItemStock(item, { trackStock: true, allowSellEmpty: false }, step);
}

const sendCounts = async () => pushStockCount("11", await loadStockItems());

const readBackendCount = (dish: string) =>
  backend.merchant.floor.stockCounts[0]?.items.find(({ name }) => name === dish)?.countedQty;

test("a dish's count is kept while other dishes are counted, until it is counted again", async () => {
  await pullMaster(["menu"]);
  await changeStock("Roti Bakar", -4);
  const { submitted } = await sendCounts();
  await pullMaster(["menu"]);
  // The pull shows 18 again, although 14 was counted and sent.
  expect(await stockOf("Roti Bakar")).toBe(18);
  await changeStock("Es Kopi Susu", -1);
  expect(await sendCounts()).toMatchObject({ submitted, failed: 0 });
  // Roti Bakar keeps 18 − 4 = 14 from the first sending, although the pull has since shown 18. Es
  // Kopi Susu was lowered by one to 59.
  expect(["Roti Bakar", "Es Kopi Susu"].map(readBackendCount)).toEqual([14, 59]);

  // A pull changes the shown stock, but not the count.
  await changeStock("Roti Bakar", -3);
  await pullMaster(["menu"]);
  expect(await stockOf("Roti Bakar")).toBe(18);
  await sendCounts();
  expect(readBackendCount("Roti Bakar")).toBe(15);
  // One down and one up leaves the shown 18 as it was, but it is a new count and must replace the
  // 15.
  await changeStock("Roti Bakar", -1);
  await changeStock("Roti Bakar", 1);
  await sendCounts();
  expect(readBackendCount("Roti Bakar")).toBe(18);

  // A count that is over a day old isn't sent: the stock has changed since.
  await changeStock("Roti Bakar", -5);
  // Makes every count old. Without this, 18 − 5 = 13 would be sent.
  await run("UPDATE ms_branchmenu SET countedAt = '2026-01-01T00:00:00.000Z'");
  await sendCounts();
  expect(readBackendCount("Roti Bakar")).toBe(18);
});

test("a count isn't sent again if its dish is sold or voided while the count is being sent", async () => {
  await changeStock("Roti Bakar", -4);
  const item = (await loadStockItems()).find(({ name }) => name === "Roti Bakar");
  // Holding the answer fixes the order: the count has arrived at the backend, then the dish
  // returns to stock, and only then does the till learn that its count was received.
  const answer = backend.holdNext("PUT api/v1/terminals/{id}/stock-counts/{countId}/items");
  const sending = pushStockCount("11", item ? [item] : []);
  await answer.arrived;
  await withTransaction((tx) =>
    returnToStock(item?.id ?? "", 1, "B001", createTransactionOutbox(tx), tx),
  );
  answer.send();
  await sending;
  // Compared with itself and not with a fixed number, since the stock at this point depends on the
  // test before.
  const earlierCount = readBackendCount("Roti Bakar");
  await sendCounts();
  expect(readBackendCount("Roti Bakar")).toBe(earlierCount);
});

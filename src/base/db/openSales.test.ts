import { getDb, initDb, query } from "./database";
import { insertRecords } from "./insertRecords";
import { isOpenSale, OPEN_SALE_CONDITION } from "./openSales";

test("a sale is open until it is paid or void, whatever other status the backend gives it", async () => {
  await initDb();
  const sales = ["open", "IN_PROGRESS", "", null, "paid", "void"].map((status, index) => ({
    salesNum: `S${index}`,
    status,
  }));
  await insertRecords(getDb(), "tr_saleshead", sales);
  const sql = `SELECT salesNum, status FROM tr_saleshead WHERE ${OPEN_SALE_CONDITION} ORDER BY salesNum`;
  expect(await query(sql)).toEqual(sales.slice(0, 4));
  expect(sales.filter(isOpenSale)).toEqual(sales.slice(0, 4));
  const plan = await query(
    `EXPLAIN QUERY PLAN SELECT * FROM tr_saleshead WHERE ${OPEN_SALE_CONDITION} ORDER BY salesDate`,
  );
  // The query uses an index, so that years of paid sales don't slow it down.
  expect(plan[0]?.detail).toContain("idx_saleshead_unpaid");
});

import { initDb, run } from "../../base/db/database";
import { getServerOrderIdForSale, registerServerTxnKey, serverIdForTxnKey } from "./serverOrderId";

test.each([
  [" 17 ", 17],
  ["0", null],
  ["", null],
  [null, null],
  ["17a", null],
  // As a JavaScript number, this would be the id of another order.
  ["9007199254740993", null],
])("a sale that is stored with the order id %p belongs to order %p", async (stored, expected) => {
  await initDb();
  await run(
    "INSERT OR REPLACE INTO tr_saleshead (salesNum, client_id, onlineOrderId) VALUES (?, ?, ?)",
    ["TRX-1", "c1", stored],
  );
  expect(await getServerOrderIdForSale("TRX-1")).toBe(expected);
});

test("a sale that isn't stored has no order", async () => {
  expect(await getServerOrderIdForSale("TRX-2")).toBeNull();
  expect(await getServerOrderIdForSale(" ")).toBeNull();
});

test("a listed order is found by its number, or by a key that contains its id", () => {
  registerServerTxnKey(" TO-1201 ", 1201);
  registerServerTxnKey("SRV-42", 7);
  registerServerTxnKey("srv-42", 8);
  registerServerTxnKey("TO-0", 0);
  const keys = [
    "TO-1201",
    "SRV-42",
    "srv-42",
    "srv-0",
    "srv-4x",
    "srv-9007199254740993",
    "TO-0",
    "",
  ];
  expect(keys.map(serverIdForTxnKey)).toEqual([1201, 7, 42, null, null, null, null, null]);
});

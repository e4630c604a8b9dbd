import { openShop } from "../../../tests/unit/shop";
import { watchStatements } from "../../../tests/unit/statements";
import { exec, queryFirst } from "../../base/db/database";
import { setItem } from "../../base/store";
import { setAppActive } from "../../platform/appState.unit";
import { unitStore } from "../../platform/keyValue.unit";
import { setTableNumbers } from "../tables/tableNumbers";
import { createEmptyBill } from "./bill";
import { createOpenBillStore } from "./createOpenBillStore";
import { markOpenBillPaying, setOpenBill } from "./openBill";
import { listSavedBills } from "./savedBills";
import { copyUnsavedBillInBackground, saveUnsavedOrder } from "./unsavedOrder";

const coffee = { id: "m1", name: "Kopi", basePrice: 20_000, qty: 1 };
const bill = { ...createEmptyBill({ modes: ["TAKE AWAY"] }), lines: [coffee] };
const waitForSave = () => jest.advanceTimersByTimeAsync(10);

test("an order that was open when the device ended the app is saved once", async () => {
  await openShop();
  const billStore = createOpenBillStore(bill);
  const close = setOpenBill(billStore);
  const stop = copyUnsavedBillInBackground(billStore);
  const restartApp = async () => {
    await waitForSave();
    await saveUnsavedOrder().catch(() => null);
    return listSavedBills();
  };

  setAppActive(false);
  await waitForSave();
  setAppActive(true);
  expect(await restartApp()).toEqual([]);
  expect(billStore.get()).toBe(bill);

  const endPaying = markOpenBillPaying();
  setAppActive(false);
  expect(await restartApp()).toEqual([]);
  setAppActive(true);
  endPaying();

  setAppActive(false);
  let storageAtEnd: [string, string][] = [];
  watchStatements((sql) => {
    if (sql.includes("INTO tr_draftorder")) storageAtEnd = [...unitStore.values];
  });
  const saved = await restartApp();
  expect(saved).toMatchObject([{ items: [coffee], salesNum: /0001/ }]);
  // As if the app had ended before it could delete the copy.
  for (const [key, text] of storageAtEnd) await setItem(key, text);
  expect(await restartApp()).toHaveLength(1);
  expect(await restartApp()).toHaveLength(1);
  watchStatements();

  setAppActive(true);
  void billStore.save();
  setAppActive(false);
  expect(await restartApp()).toHaveLength(2);
  stop();
  close();
});

test("after a restart, a partly paid order moves from C1 to VIP1, as the cashier had changed it", async () => {
  await openShop();
  await exec(`INSERT INTO ms_table (id, tableNo) VALUES ('1', 'C1'), ('2', 'VIP1');
    INSERT INTO tr_saleshead (salesNum, tableNo, grandTotal, paidAmount) VALUES ('N1', 'C1', 20000, 5000)`);
  // Sets the state in which the app starts, before it has loaded the tables.
  setTableNumbers([]);
  const order = { title: "", mode: "DINE IN", items: [coffee], salesNum: "N1", table: "VIP1" };
  await setItem("tamboru.unsavedOrder", JSON.stringify(order));
  await saveUnsavedOrder();
  expect(await queryFirst("SELECT tableNo FROM tr_saleshead")).toEqual({ tableNo: "VIP1" });
});

test("a copy that can't be read doesn't stop the start", async () => {
  await openShop();
  await setItem("tamboru.unsavedOrder", JSON.stringify({ items: [coffee, null] }));
  await saveUnsavedOrder();
  expect(await listSavedBills()).toEqual([]);
});

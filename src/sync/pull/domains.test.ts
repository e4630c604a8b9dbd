import type { DemoBackend } from "../../../demo/backend";
import { connectTill, DEVICE_ID } from "../../../tests/unit/device";
import { enqueueSync, keepOnlyItems } from "../../backend/outbox/outbox";
import { exec, getDb, initDb, query } from "../../base/db/database";
import { buildGrant, getGrant, saveGrant } from "../../session/grants";
import { findOpenShiftId } from "../../shop/drawer/shiftLog";
import { persistPayChangeDb } from "../../shop/voids/changePayment";
import { loadSaleToVoid } from "../../shop/voids/saleToVoid";
import { planVoid } from "../../shop/voids/voidPlan";
import { requireEscalationAccess } from "../../staff/access/accessRules";
import { findPinOwner } from "../../staff/pins/attendancePin";
import { savePinHash } from "../../staff/pins/pinRecords";
import { pullMaster } from "./pullMaster";

let backend: DemoBackend;
beforeAll(async () => {
  backend = await connectTill();
  await initDb();
});
afterAll(() => backend.close());

/**
 * Pulls a domain for which the backend returns these rows. Returns the result of `sql` afterwards.
 */
async function pull(domain: string, route: string, rows: unknown[], sql: string) {
  backend.answerNext(`GET ${route}`, { body: { success: true, data: rows } });
  await pullMaster([domain]);
  return query(sql);
}

test("the menu of an older backend changes only the columns that it contains", async () => {
  await exec(`INSERT INTO ms_branchmenu (branchId, menuId, stationId, qty, syncDate)
    VALUES ('B001', '7', 'st-1', 5, 'before')`);
  backend.answerNext("GET api/merchant/pos/menu", { status: 404 });
  backend.answerNext("GET main/get-branch-menu", {
    body: [
      { branchId: "B002", menuId: 7 },
      { branchId: "B002", menuId: 8, qty: "0", soldOut: 1 },
    ],
  });
  const menus = [
    { menuId: 7, name: "Teh", price: " 0x10 ", flagActive: "true", soldOut: "1" },
    { name: "x" },
    { menuId: 9, price: null },
  ];
  backend.answerNext("GET main/get-menu", { body: menus });

  expect((await pullMaster(["menu", "branchmenu"])).per).toEqual({ menu: 3, branchmenu: 2 });

  expect(await query("SELECT id, menuName, price, flagActive FROM ms_menu ORDER BY id")).toEqual([
    { id: "7", menuName: "Teh", price: 16, flagActive: 0 },
    { id: "9", menuName: null, price: 0, flagActive: 1 },
  ]);
  const branchMenus = await query<Record<string, unknown>>(
    `SELECT branchId, menuId, qty, flagSoldOut, flagActive, stationId, syncDate = 'before' AS isOld
     FROM ms_branchmenu ORDER BY branchId, menuId`,
  );
  expect(branchMenus.map((row) => Object.values(row))).toEqual([
    ["B001", "7", 5, 1, 0, "st-1", 1],
    ["B001", "9", null, 0, 1, null, 0],
    ["B002", "7", null, 0, 1, null, 0],
    ["B002", "8", 0, 0, 1, null, 0],
  ]);
});

test.each([
  ["hidden digits", "0812", "0812xx", "0812"],
  ["fewer digits", "+62 812-345", "62812", "+62 812-345"],
  ["the same number, written otherwise", "0812 345", "0812345", "0812345"],
  ["none", "0812", undefined, null],
  ["the first one", null, "0812", "0812"],
  ["the first one, with hidden digits", null, "08•12", null],
])("a member's phone number after a pull: %s", async (_, stored, phoneMasked, expected) => {
  await exec("DELETE FROM ms_member; INSERT INTO ms_member (id, syncDate) VALUES ('1', 'before')");
  if (stored) await exec(`UPDATE ms_member SET phone = '${stored}'`);
  const rows = await pull(
    "member",
    "main/get-member",
    [{ memberId: 1, phoneMasked, phone: phoneMasked && "08123456789" }],
    "SELECT phone FROM ms_member",
  );
  expect(rows).toEqual([{ phone: expected }]);
});

test("a name that isn't a text doesn't prevent the other names from being stored", async () => {
  const names = await pull(
    "member",
    "main/get-member",
    [
      { memberId: 8, name: { toString: 0 } },
      { memberId: 9, name: "Budi" },
    ],
    "SELECT memberName FROM ms_member WHERE id IN ('8', '9') ORDER BY id",
  );
  expect(names).toEqual([{ memberName: "" }, { memberName: "Budi" }]);
});

test("deposits and vouchers that were used here keep their values until the backend has the sale", async () => {
  enqueueSync("other", {
    op: "voucher-use",
    terminalId: "",
    voucherCode: "hemat1",
    orderClientId: "",
  });
  await exec(`DELETE FROM ms_member; DELETE FROM tr_kvoprocessqueue;
    INSERT INTO tr_memberdeposit (id, memberId, amount) VALUES ('d1', '1', 400);
    INSERT INTO tr_kvoprocessqueue (id, tableName, orderID, op, payload, status)
      VALUES ('q1', 'tr_memberdeposit', 'd1', 'insert', '{}', 'gagal');
    INSERT INTO ms_member (id, memberName, email, depositBalance, syncDate)
      VALUES ('1', 'Ani', 'ani@example.com', 500, NULL), ('2', 'Budi', NULL, 500, 'before');
    INSERT INTO ms_voucher (id, voucherCode, quota, status, syncDate)
      VALUES ('1', 'Hemat1', 0, 'used', NULL), ('2', 'Hemat2', 0, 'used', 'before')`);
  const members = await pull(
    "member",
    "main/get-member",
    [
      { memberId: 1, name: "Anita", balance: 900 },
      { memberId: 2, name: "Budi", depositBalance: 900 },
    ],
    "SELECT memberName, email, depositBalance, syncDate IS NULL AS isDirty FROM ms_member",
  );
  expect(members).toEqual([
    { memberName: "Anita", email: "ani@example.com", depositBalance: 500, isDirty: 1 },
    { memberName: "Budi", email: null, depositBalance: 900, isDirty: 0 },
  ]);

  const warn = jest.spyOn(console, "warn").mockImplementation();
  const vouchers = await pull(
    "voucher",
    "main/get-voucher",
    [1, 2].map((id) => ({ voucherId: id, code: `HEMAT${id}`, quota: 3, status: "active" })),
    "SELECT voucherCode, quota, status, syncDate IS NULL AS isDirty FROM ms_voucher",
  );
  expect(vouchers).toEqual([
    { voucherCode: "HEMAT1", quota: 0, status: "used", isDirty: 1 },
    { voucherCode: "HEMAT2", quota: 3, status: "active", isDirty: 0 },
  ]);
  expect(warn.mock.calls).toEqual([["[pull-voucher] burn lokal belum push dipertahankan: 1"]]);
  warn.mockRestore();
  keepOnlyItems([]);
});

test("a pull removes old PINs and passwords from the user table, and keeps how a printer is connected", async () => {
  await exec(`INSERT INTO ms_posuser (id, username, pinHash, password, authKey)
      VALUES ('u1', 'ani', 'hash', 'word', 'key');
    INSERT INTO ms_station (id, connection, printerPort) VALUES ('s1', 'LAN', '9100')`);
  const users = await pull(
    "user",
    "main/get-user",
    [{ userId: "u1", username: "anita", role: "Merchant Staff" }],
    "SELECT username, role, pinHash, password, authKey FROM ms_posuser WHERE id = 'u1'",
  );
  const role = "Merchant Staff";
  expect(users).toEqual([
    { username: "anita", role, pinHash: null, password: null, authKey: "key" },
  ]);
  const stations = await pull(
    "station",
    "qel_api/pull/pull-station-data",
    [
      { id: "s1", stationName: "Bar", connection: "USB", charPerLine: null },
      { stationId: "s2", connection: "USB" },
    ],
    "SELECT id, stationName, connection, printerPort, charPerLine FROM ms_station",
  );
  expect(stations.map((row) => Object.values(row as object))).toEqual([
    ["s1", "Bar", "LAN", "9100", 0],
    ["s2", null, "USB", null, 32],
  ]);
});

test("staff who have left can't approve anything, and must set a PIN again when they return", async () => {
  await exec(`INSERT INTO ms_posuseraccess (userId, accessKey, flagAllow) VALUES ('u7', '*', 1)`);
  await savePinHash("u7", "778899");
  const ids = { userId: "u7", terminalId: "11", deviceId: DEVICE_ID };
  saveGrant(buildGrant({ ...ids, staffPin: "778899" }));
  const pullStaffWith = (flagActive: unknown) =>
    pull(
      "user",
      "main/get-user",
      [{ userId: "u7", username: "maya", role: "manager", flagActive }],
      "SELECT username FROM ms_posuser WHERE id = 'u7'",
    );
  for (const flagActive of [1, true, "true", null]) await pullStaffWith(flagActive);
  expect(await findPinOwner("778899")).toEqual({ ok: true, userId: "u7" });

  expect(await pullStaffWith(0)).toEqual([{ username: "maya" }]);
  expect(await findPinOwner("778899")).toEqual({ ok: false });
  expect(getGrant(ids)).toBeNull();
  expect((await requireEscalationAccess("u7", "order.void")).reason).toBe("inactive");

  await pullStaffWith(1);
  expect((await requireEscalationAccess("u7", "order.void")).ok).toBe(true);
  expect(await findPinOwner("778899")).toEqual({ ok: false });
});

test("cash is counted with the till's own shift although the backend lists that shift too", async () => {
  await exec(`INSERT INTO tr_shiftlog (id, branchId, status, clockIn)
    VALUES ('own', 'B001', 'open', '2026-12-24T08:00')`);
  const listed = { shiftId: 7, branchId: "B001", clockIn: "2026-12-24T08:01" };
  const statuses = await pull(
    "shiftlog",
    "qel_api/main/get-shift-log-data",
    [listed],
    "SELECT status FROM tr_shiftlog WHERE id = '7'",
  );
  expect(statuses).toEqual([{ status: "OPEN" }]);
  expect(await findOpenShiftId(getDb())).toBe("own");
});

test("sales of other tills are stored with their lines", async () => {
  await exec(`INSERT INTO tr_saleshead (salesNum, client_id, status, updatedAt)
    VALUES ('TRX-1', 'c1', 'void', '2026-12-24')`);
  const items = [
    { menuId: "" },
    { menuId: 5, unitPrice: 12000, price: 10000, discount: 500, note: "pedas; disc-500" },
    { menuId: 6, qty: "2", price: "3000", name: "Teh" },
  ];
  const heads = await pull(
    "sales",
    "main/get-sales",
    [
      { salesNum: "TRX-1", status: "PAID", items },
      { salesNum: "TRX-2", clientId: "c1", items },
      { salesNum: "TRX-8", client_id: "", clientId: "c8", status: "Void", tipAmount: 7 },
      { salesNum: "TRX-9", items },
    ],
    "SELECT salesNum, client_id, status, tip FROM tr_saleshead ORDER BY 1",
  );
  expect(heads.map((row) => Object.values(row as object))).toEqual([
    ["TRX-1", "c1", "void", 0],
    ["TRX-8", "TRX-8", "void", 7],
    ["TRX-9", "TRX-9", "paid", 0],
  ]);
  const lines = await query(
    "SELECT id, menuName, qty, price, subtotal, note FROM tr_salesmenu ORDER BY id",
  );
  expect(lines.map((row) => Object.values(row as object))).toEqual([
    ["TRX-9:i0", null, 1, 12000, 11500, "pedas"],
    ["TRX-9:i1", "Teh", 2, 3000, 6000, null],
  ]);
});

test("a stored sale keeps its client id, even if the backend sends another one", async () => {
  const pullSales = (...sales: object[]) =>
    pull(
      "sales",
      "main/get-sales",
      sales,
      "SELECT client_id, grandTotal FROM tr_saleshead WHERE salesNum LIKE 'ODD-%' ORDER BY salesNum",
    );
  await pullSales(
    { salesNum: "ODD-1", clientId: "o1", grandTotal: 1 },
    { salesNum: "ODD-2", clientId: "o2", grandTotal: 2 },
  );
  const odd = { salesNum: "ODD-2", clientId: "o1", grandTotal: 20 };
  expect(await pullSales(odd, { salesNum: "ODD-3", clientId: "o3", grandTotal: 3 })).toEqual([
    { client_id: "o1", grandTotal: 1 },
    { client_id: "o2", grandTotal: 20 },
    { client_id: "o3", grandTotal: 3 },
  ]);
});

test("another till's sale is updated by pulls until it is changed here", async () => {
  const bill = { salesNum: "TRX-F", grandTotal: 84000, items: [{ menuId: 5 }, { menuId: 6 }] };
  const smallerBill = { ...bill, grandTotal: 52000, items: [{ menuId: 6, name: "Teh" }] };
  const pullSale = (sale: object) =>
    pull(
      "sales",
      "main/get-sales",
      [sale],
      `SELECT grandTotal, paymentMethod, (SELECT group_concat(menuId) FROM tr_salesmenu AS line
         WHERE line.salesNum = sale.salesNum) AS dishes
       FROM tr_saleshead AS sale WHERE salesNum = 'TRX-F'`,
    );
  expect(await pullSale(bill)).toMatchObject([{ grandTotal: 84000, dishes: "5,6" }]);
  expect(await pullSale(smallerBill)).toMatchObject([{ grandTotal: 52000, dishes: "6" }]);
  await persistPayChangeDb("TRX-F", "QRIS");
  expect(await pullSale(bill)).toEqual([{ grandTotal: 52000, paymentMethod: "QRIS", dishes: "6" }]);
});

test.each([
  ["paid", {}],
  // A cash payment with the guests' change, and one of which a part was refunded since.
  ["paid", { paidAmount: 50_000, changeAmount: 8000 }],
  ["paid", { paidAmount: 60_000, status: "PARTIALLY_REFUNDED" }],
  ["paid", { status: "Paid " }],
  ["void", { status: "REFUNDED" }],
  ["void", { status: "VOIDED" }],
  ["CANCELLED", { status: "CANCELLED" }],
])("another till's sale is %s, and no more than its total is refunded: %j", async (status, row) => {
  await exec("DELETE FROM tr_saleshead WHERE salesNum = 'TRX-R'");
  const sale = { salesNum: "TRX-R", grandTotal: 42_000, paidAmount: 42_000, ...row };
  await pull("sales", "main/get-sales", [sale], "SELECT 1");
  const stored = await loadSaleToVoid("TRX-R");
  expect(stored?.status).toBe(status);
  expect(stored && planVoid(stored).refund).toBe(status === "void" ? 0 : 42_000);
});

/**
 * Lists the domains: the kinds of data, such as staff or tables, that are pulled from the backend.
 * For each it says where the rows are stored, and which values of this device a pull doesn't
 * overwrite.
 */

import { ApiPath } from "../../backend/api/apiPath";
import type { GuardedTable } from "../../backend/outbox/pullGuard";
import type { SqlValue, Transaction } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { isOpenSale } from "../../base/db/openSales";
import { logAndReturn } from "../../base/failures";
import {
  firstNonNull,
  type JsonRecord,
  readList,
  readRecord,
  readText,
  removeLineBreaks,
} from "../../base/reading";
import { clearGrantsOfUser } from "../../session/grants";
import { freeTablesWithoutBooking } from "../../shop/bookings/freeTablesWithoutBooking";
import { withoutDiscount } from "../../shop/kitchen/kitchenNote";
import { occupyTablesWithOrders } from "../../shop/orders/tableUse";
import { PULLED_CHARGE_COLUMNS } from "../../shop/sales/guestsAndCharges";
import { addMissingClientIds } from "../../shop/sales/renumberedSales";
import { reportPendingTables, waitForTableReports } from "../../shop/tables/tableState";
import { NOT_FREE_WORDS, RESERVED_WORDS, SEATED_WORDS } from "../../shop/tables/tableStates";
import { removePinHash } from "../../staff/pins/pinRecords";
import { toColumnFlag, toColumnNumber, toColumnText } from "./columnValues";
import { pulledClientIdOf, saleStatusOf } from "./pulledSale";
import { applyRemoteSaleChanges } from "./remoteSaleChanges";
import { IS_NEWER_HERE, overwriteColumnsSql, overwriteUnlessNewerHereSql } from "./upserts";

/** Reads the value of one column from a row of the backend's answer. */
type ReadValue = (row: JsonRecord) => SqlValue;

export type PullDomain = {
  /** The domain's name, under which the time of its last pull is stored. */
  key: string;
  path: string;
  table: string;
  /**
   * How to read each column from a row of the answer. Leave out `syncDate`, which is added to each
   * row.
   */
  columns: Readonly<Record<string, ReadValue>>;
  /** How many of the first columns form the key of a row; 1 if omitted. */
  keyColumns?: number;
  /** Skips rows whose first column is empty. */
  requireFirst?: true;
  /**
   * SQL that updates a row which is stored already. If omitted, the row is replaced; with
   * `history`, it stays as it is.
   */
  upsert?: string;
  /**
   * For tables in which this device may have newer values than the backend. For a row with such
   * values, `upsert` gets `syncDate` null and must keep them (`IS_NEWER_HERE`). The next pull then
   * fetches the row again. `keyOf`: returns a row's key as `PullGuard` uses it, for example the
   * code of a voucher.
   */
  guard?: {
    table: GuardedTable;
    keyOf: (record: Readonly<Record<string, SqlValue>>) => string;
    /**
     * A change that this device sends also changes the row in the backend. So the next pull
     * contains the row anyway.
     */
    comesAgain?: true;
  };
  /**
   * For records of the past, such as sales and shifts. The first pull only fetches the first page
   * of the list, not the whole history. `update`: takes over single changes into a stored record
   * that `upsert` has left as it was, and that has no unsent changes.
   */
  history?: { update?: (row: JsonRecord, context: WriteContext) => Promise<void> };
  /**
   * SQL condition for rows that belong to one branch. The first pull for a branch deletes them,
   * because they may belong to another branch.
   */
  ofBranch?: string;
  /**
   * SQL that removes the money of the former branch: deposits, vouchers or promotions. It runs
   * before the first pull for another branch or server. Otherwise a deposit of 150,000 rupiah could
   * pay a bill in dollars until the pull has ended.
   */
  onMove?: string;
  /**
   * Called before the rows are written. Adds what the backend may have left out, and can leave out
   * rows that mustn't be written.
   */
  complete?: (rows: readonly JsonRecord[]) => Promise<JsonRecord[]>;
  /** Awaited before each pull except the first for a branch. A failure is only logged. */
  beforePull?: () => Promise<unknown>;
  /** Called in the transaction that has written these rows. A failure is only logged. */
  afterWrite?: (rows: readonly JsonRecord[], context: WriteContext) => Promise<void>;
  /** Called once all pulled rows are written. A failure is only logged. */
  afterPull?: () => Promise<unknown>;
};

type WriteContext = { tx: Transaction; syncDate: string; branchId: string };

// These functions make a `ReadValue`. It reads the first of the given fields that isn't missing or
// null.
const key = (...fields: string[]): ReadValue => {
  return (row) => readText(firstNonNull(row, ...fields));
};
const text = (...fields: string[]): ReadValue => {
  return (row) => toColumnText(firstNonNull(row, ...fields));
};
const name = (...fields: string[]): ReadValue => {
  return (row) => {
    const read = toColumnText(firstNonNull(row, ...fields));
    return read && removeLineBreaks(read);
  };
};
const number = (...fields: string[]): ReadValue => {
  return (row) => toColumnNumber(firstNonNull(row, ...fields));
};
const flag = (field: string, otherwise: 0 | 1): ReadValue => {
  return (row) => toColumnFlag(row[field], otherwise);
};

/**
 * Reads whether a staff member still works for the merchant. Only 0 and false mean that they don't,
 * because anybody may be needed to open the shop.
 */
const readStaffFlag: ReadValue = ({ flagActive }) =>
  /^(0|false)$/i.test(readText(flagActive).trim()) ? 0 : 1;

/** Columns that have the same names in the backend's answers. */
function sameNames(
  read: (field: string) => ReadValue,
  ...fields: string[]
): Record<string, ReadValue> {
  return Object.fromEntries(fields.map((field) => [field, read(field)]));
}

const digitsSql = (phone: string) =>
  `replace(replace(replace(replace(${phone}, ' ', ''), '-', ''), '+', ''), '.', '')`;

/**
 * SQL that keeps the stored phone number if the pulled one has hidden digits or is shorter. If the
 * pulled member has no number (null), the stored one is deleted.
 */
const KEEP_FULLER_PHONE = `phone = CASE
  WHEN excluded.phone GLOB '*[*xX•]*' THEN phone
  WHEN phone <> '' AND length(${digitsSql("excluded.phone")}) < length(${digitsSql("phone")}) THEN phone
  ELSE excluded.phone END`;

/**
 * SQL condition: this device's state of a table is kept. A changed state is kept until the backend
 * has accepted or refused it. A reservation of this device is never sent. It is only kept while the
 * backend has the table as free, or doesn't know yet that the last guests have left.
 */
const IS_TABLE_STATE_KEPT = `(syncDate IS NULL OR ${IS_NEWER_HERE}) AND (status <> 'dipesan' OR
  NOT ${stateWordSql(NOT_FREE_WORDS)} OR ${stateWordSql(SEATED_WORDS, "statusThere")})`;

/** SQL condition: the backend's word for a table's state is one of these. */
function stateWordSql(words: readonly string[], column = "excluded.status"): string {
  const list = words.map((word) => `'${word}'`).join(", ");
  return `lower(trim(COALESCE(${column}, ''))) IN (${list})`;
}

/**
 * SQL that takes over the backend's state of a table. The device's state stays if
 * `IS_TABLE_STATE_KEPT`. It also stays for merged tables, which the backend doesn't know:
 * `occupyTablesWithOrders` checks them after the pull. And a table stays free if the backend still
 * has it as reserved, but `freeTablesWithoutBooking` has freed it here.
 */
const UPDATE_TABLE_STATE = `
  status = iif((${IS_TABLE_STATE_KEPT}) OR status = 'gabung' OR
    (status = 'kosong' AND statusThere = excluded.status AND
      ${stateWordSql(RESERVED_WORDS)}), status, excluded.status),
  syncDate = iif(${IS_TABLE_STATE_KEPT}, syncDate, COALESCE(excluded.syncDate, datetime('now'))),
  statusThere = iif(${IS_NEWER_HERE}, statusThere, excluded.statusThere)`;

/**
 * Reads the total of a sale. A void sale has none, but some backends still send it, and then the
 * void dialog would show it as the refund.
 */
const readTotal: ReadValue = (row) =>
  saleStatusOf(row) === "void" ? 0 : toColumnNumber(row.grandTotal);

/**
 * Reads what guests have paid for a sale. The backend's amount may include their change, or dishes
 * that were refunded since. So for a paid sale, it is never more than the total.
 */
const readPaidAmount: ReadValue = (row) => {
  const paid = toColumnNumber(row.paidAmount);
  return isOpenSale({ status: saleStatusOf(row) }) ? paid : Math.min(paid, Number(readTotal(row)));
};

/**
 * The pulled columns of a sale, except its number and client id. A pull must not change the number
 * or the client id of a stored sale.
 */
const PULLED_SALE_COLUMNS: PullDomain["columns"] = {
  ...sameNames(text, "branchId", "terminalId", "userId", "salesDate", "salesMode", "tableNo"),
  ...sameNames(name, "customerName"),
  ...sameNames(number, "subtotal", "discount", ...PULLED_CHARGE_COLUMNS),
  tip: number("tip", "tipAmount"),
  ...sameNames(number, "voucherAmount"),
  ...sameNames(text, "voucherCode"),
  grandTotal: readTotal,
  paidAmount: readPaidAmount,
  ...sameNames(number, "changeAmount"),
  ...sameNames(text, "paymentMethod"),
  ...sameNames(number, "ongkir"),
  status: saleStatusOf,
  ...sameNames(text, "memberId", "shiftId", "queueNumber"),
};

/** All domains, in the sequence in which they are pulled. */
export const PULL_DOMAINS: readonly PullDomain[] = [
  {
    key: "menu",
    path: ApiPath.pullMenu,
    table: "ms_menu",
    columns: {
      id: key("menuId"),
      menuName: text("name"),
      ...sameNames(text, "categoryId"),
      ...sameNames(number, "price"),
      ...sameNames(text, "imageUrl", "stationId"),
      flagActive: flag("flagActive", 1),
    },
    requireFirst: true,
    afterWrite: writeBranchMenu,
  },
  {
    key: "branchmenu",
    path: ApiPath.pullBranchMenu,
    table: "ms_branchmenu",
    keyColumns: 2,
    columns: {
      ...sameNames(key, "branchId", "menuId"),
      ...sameNames(text, "stationId"),
      // null if the stock isn't counted. With 0, the dashboard would show the dish as low on stock.
      qty: ({ qty }) => (qty === undefined || qty === null ? null : toColumnNumber(qty)),
      flagSoldOut: flag("flagSoldOut", 0),
      flagActive: flag("flagActive", 1),
    },
    // Leaves `countedQty` and `countedAt` as they are: staff have counted this stock on the device.
    upsert: `${overwriteColumnsSql("stationId", "qty", "flagSoldOut", "flagActive", "syncDate")}, soldOutHere = 0`,
  },
  {
    key: "branchsettings",
    path: ApiPath.pullBranchSettings,
    table: "ms_setting",
    keyColumns: 2,
    columns: { ...sameNames(key, "key1", "key2"), ...sameNames(text, "value1", "value2") },
    requireFirst: true,
  },
  {
    key: "user",
    path: ApiPath.pullUser,
    table: "ms_posuser",
    columns: {
      id: key("userId"),
      ...sameNames(text, "username", "branchId", "role"),
      flagActive: readStaffFlag,
    },
    requireFirst: true,
    upsert: `${overwriteColumnsSql("username", "branchId", "role", "flagActive", "syncDate")},
      pinHash = NULL, password = NULL`,
    afterWrite: deletePinsOfFormerStaff,
  },
  {
    key: "useraccess",
    path: ApiPath.pullUserAccess,
    table: "ms_posuseraccess",
    keyColumns: 2,
    columns: {
      userId: key("userId"),
      accessKey: text("accessKey", "key"),
      flagAllow: flag("flagAllow", 1),
    },
    requireFirst: true,
  },
  {
    key: "table",
    path: ApiPath.pullTable,
    table: "ms_table",
    columns: {
      id: key("tableId"),
      tableNo: text("tableNo"),
      sectionId: text("section"),
      capacity: number("capacity"),
      status: text("status"),
      statusThere: text("status"),
    },
    upsert: `${overwriteColumnsSql("tableNo", "sectionId", "capacity")}, ${UPDATE_TABLE_STATE}`,
    guard: { table: "ms_table", keyOf: ({ id }) => readText(id), comesAgain: true },
    ofBranch: "id NOT GLOB '*[^0-9]*'",
    beforePull: waitForTableReports,
    afterPull: async () => {
      await occupyTablesWithOrders();
      await reportPendingTables();
      // Not awaited: it sends another request to the backend.
      void freeTablesWithoutBooking().catch(logAndReturn("free reserved tables"));
    },
  },
  {
    key: "station",
    path: ApiPath.pullStation,
    table: "ms_station",
    columns: {
      id: key("stationId", "id"),
      ...sameNames(text, "stationName", "printerName", "connection", "printerType"),
      charPerLine: ({ charPerLine }) => toColumnNumber(charPerLine, 32),
      flagDefault: flag("flagDefault", 0),
      flagActive: flag("flagActive", 1),
    },
    // Leaves out how this device connects to the printer, which is set on the device.
    upsert: overwriteColumnsSql(
      "stationName",
      "printerName",
      "printerType",
      "charPerLine",
      "flagDefault",
      "flagActive",
      "syncDate",
    ),
  },
  {
    key: "paymentmethod",
    path: ApiPath.pullPaymentMethod,
    table: "ms_paymentmethod",
    columns: {
      id: key("methodId", "id"),
      methodName: text("name"),
      methodType: text("type"),
      flagActive: flag("flagActive", 1),
      sortOrder: number("sortOrder"),
    },
  },
  {
    key: "member",
    path: ApiPath.pullMember,
    table: "ms_member",
    columns: {
      id: key("memberId"),
      memberName: name("name"),
      phone: text("phoneMasked", "phone"),
      depositBalance: number("balance", "depositBalance"),
    },
    upsert: `${overwriteColumnsSql("memberName", "syncDate")}, ${KEEP_FULLER_PHONE}, ${overwriteUnlessNewerHereSql("depositBalance")}`,
    guard: { table: "ms_member", keyOf: ({ id }) => readText(id) },
    onMove: "UPDATE ms_member SET depositBalance = 0",
  },
  {
    key: "voucher",
    path: ApiPath.pullVoucher,
    table: "ms_voucher",
    columns: {
      id: key("voucherId"),
      voucherCode: text("code"),
      voucherName: text("name"),
      ...sameNames(number, "amount", "quota"),
      ...sameNames(text, "validFrom", "validTo", "status"),
    },
    requireFirst: true,
    upsert: `${overwriteColumnsSql("voucherCode", "voucherName", "amount", "validFrom", "validTo", "syncDate")},
      ${overwriteUnlessNewerHereSql("quota", "status")}`,
    guard: {
      table: "ms_voucher",
      keyOf: ({ voucherCode }) => readText(voucherCode).trim().toUpperCase(),
    },
    onMove: "DELETE FROM ms_voucher",
    afterWrite: logUnsentVouchers,
  },
  {
    key: "sales",
    path: ApiPath.pullSales,
    table: "tr_saleshead",
    columns: { salesNum: key("salesNum"), client_id: pulledClientIdOf, ...PULLED_SALE_COLUMNS },
    requireFirst: true,
    complete: addMissingClientIds,
    // Updates sales of other tills: a dish that was refunded there must not be refunded here too.
    // Sales that were made or changed on this device have an `updatedAt`. In these, `history`
    // only takes over single changes.
    upsert: `${overwriteColumnsSql(...Object.keys(PULLED_SALE_COLUMNS), "syncDate")} WHERE updatedAt IS NULL`,
    guard: { table: "tr_saleshead", keyOf: ({ salesNum }) => readText(salesNum) },
    afterWrite: writeSaleLines,
    history: { update: applyRemoteSaleChanges },
  },
  {
    key: "shiftlog",
    path: ApiPath.pullShiftLog,
    table: "tr_shiftlog",
    columns: {
      id: key("shiftId", "id"),
      ...sameNames(text, "branchId", "terminalId", "userId", "shiftName", "clockIn", "clockOut"),
      cashInDrawer: number("cashInDrawer", "startCash"),
      totalSales: number("totalSales"),
      cashActual: number("cashActual", "endCash"),
      cashDiff: number("cashDiff", "diff"),
      status: ({ status }) => toColumnText(status) ?? "OPEN",
    },
    requireFirst: true,
    history: {},
  },
  {
    key: "terminalsettings",
    path: ApiPath.pullTerminalSettings,
    table: "ms_terminalsetting",
    keyColumns: 2,
    columns: {
      ...sameNames(key, "terminalId", "settingKey"),
      ...sameNames(text, "settingValue"),
      flag: flag("flag", 0),
    },
    requireFirst: true,
  },
  {
    key: "promotion",
    path: ApiPath.pullPromotion,
    table: "ms_promotion",
    columns: {
      id: key("promoId"),
      promoCode: text("code"),
      promoName: text("name"),
      promoType: text("type"),
      ...sameNames(number, "value", "maxAmount", "minSpend"),
      ...sameNames(text, "validFrom", "validTo"),
      flagActive: flag("flagActive", 1),
    },
    requireFirst: true,
    onMove: "DELETE FROM ms_promotion",
  },
  {
    key: "expensecoa",
    path: ApiPath.pullExpenseCoa,
    table: "ms_coa",
    columns: {
      id: key("coaId"),
      coaName: text("coaName"),
      coaType: text("type"),
      flagActive: flag("flagActive", 1),
    },
    requireFirst: true,
  },
  {
    key: "menuonline",
    path: ApiPath.pullMenuOnline,
    table: "ms_menuonline",
    columns: {
      menuId: key("menuId"),
      menuName: text("name"),
      ...sameNames(number, "price", "stock"),
      ...sameNames(text, "gofoodId", "grabId"),
      flagActive: flag("flagActive", 1),
    },
    requireFirst: true,
  },
];

/**
 * Stores for this device's branch which dishes of an older backend are sold, and which are sold
 * out. The counted stock and the printer station of a dish stay as they are.
 */
async function writeBranchMenu(
  rows: readonly JsonRecord[],
  { tx, syncDate, branchId }: WriteContext,
): Promise<void> {
  await insertRecords(
    tx,
    "ms_branchmenu",
    rows.map(({ menuId, soldOut, flagActive }) => ({
      branchId,
      menuId: readText(menuId),
      qty: null,
      flagSoldOut: toColumnFlag(soldOut, 0),
      flagActive: toColumnFlag(flagActive, 1),
      syncDate,
    })),
    {
      onConflict: `(branchId, menuId) DO UPDATE SET ${overwriteColumnsSql("flagSoldOut", "flagActive")}`,
    },
  );
}

/**
 * Deletes the PINs and grants of staff who have left, so that they can't sign in or approve
 * anything. Their names stay, because their sales refer to them.
 */
async function deletePinsOfFormerStaff(rows: readonly JsonRecord[]): Promise<void> {
  for (const userId of rows.filter((row) => readStaffFlag(row) === 0).map(key("userId"))) {
    clearGrantsOfUser(readText(userId));
    await removePinHash(readText(userId));
  }
}

async function logUnsentVouchers(rows: readonly JsonRecord[], { tx }: WriteContext): Promise<void> {
  const unsent = await tx.query<{ id: string }>("SELECT id FROM ms_voucher WHERE syncDate IS NULL");
  const pulled = new Set(rows.map(({ voucherId }) => readText(voucherId)));
  for (const { id } of unsent) {
    if (pulled.has(id)) {
      console.warn(`[pull-voucher] burn lokal belum push dipertahankan: ${id}`);
    }
  }
}

async function writeSaleLines(
  sales: readonly JsonRecord[],
  { tx, syncDate }: WriteContext,
): Promise<void> {
  const lines = sales.flatMap((sale) => toSaleLines(sale, syncDate));
  // Old lines are only deleted if the answer has lines: some answers leave them out.
  for (const salesNum of new Set(lines.map((line) => line.salesNum))) {
    await tx.run("DELETE FROM tr_salesmenu WHERE salesNum = ?", [salesNum]);
  }
  await insertRecords(tx, "tr_salesmenu", lines, { or: "IGNORE" });
}

function toSaleLines(sale: JsonRecord, syncDate: string) {
  const salesNum = readText(sale.salesNum);
  return readList(sale.items)
    .map(readRecord)
    .filter(({ menuId }) => readText(menuId) !== "")
    .map((item, n) => {
      const qty = toColumnNumber(item.qty, 1);
      const price = toColumnNumber(firstNonNull(item, "unitPrice", "price"));
      const discount = toColumnNumber(item.discount);
      return {
        id: `${salesNum}:i${n}`,
        salesNum,
        client_id: pulledClientIdOf(sale),
        menuId: readText(item.menuId),
        menuName: toColumnText(item.name),
        qty,
        price,
        discount,
        subtotal: qty * price - discount,
        // The note may repeat the discount, for the backend.
        note: discount > 0 ? withoutDiscount(readText(item.note)) : toColumnText(item.note),
        syncDate,
      };
    });
}

/** What the device takes over from the backend, and how it gets along with what is there already. */

import { ApiPath } from "../../backend/api/apiPath";
import type { TableWithNews } from "../../backend/outbox/ownNews";
import type { SqlValue, Statements } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { noteFailure } from "../../base/failures";
import {
  firstNonNull,
  type JsonRecord,
  oneLine,
  readList,
  readRecord,
  readText,
} from "../../base/reading";
import { clearGrantsOfUser } from "../../session/grants";
import { freeServedTables } from "../../shop/bookings/servedGuests";
import { holdTables } from "../../shop/orders/tableUse";
import { TOLD_COLUMNS } from "../../shop/sales/billRecords";
import { postOwedTables, untilTablesTold } from "../../shop/tables/tableState";
import { WORDS_OF_GUESTS, WORDS_OF_RESERVATION, WORDS_OF_USE } from "../../shop/tables/tableStates";
import { removePinHash } from "../../staff/pins/pinRecords";
import { toFlag, toNumber, toText } from "./columnValues";
import { followSale } from "./followSale";
import { clientIdOf, saleStatus } from "./pulledSale";
import { IS_NEWER_HERE, take, takeUnlessNewer } from "./upserts";

type ReadValue = (row: JsonRecord) => SqlValue;

export type PullDomain = {
  /** Also the name under which the time of its last pull is kept. */
  key: string;
  path: string;
  table: string;
  /** How each column is read from a row of the answer. `syncDate` is always written as well. */
  columns: Readonly<Record<string, ReadValue>>;
  /** How many of the columns tell one row from another, where the first alone doesn't. */
  keyColumns?: number;
  /** Rows whose first column is empty are left out. */
  requireFirst?: true;
  /** What changes in a row that is there already. Without it, the row is replaced. */
  upsert?: string;
  /**
   * The table in which the device may know a row better, by this key of a written row. Then the upsert gets no
   * `syncDate` for it, and the next pull asks for it once more.
   */
  news?: {
    of: TableWithNews;
    keyOf: (record: Readonly<Record<string, SqlValue>>) => string;
    /** Whatever the device tells changes the row there, so that it comes again by itself. */
    comesAgain?: true;
  };
  /**
   * Records of the past: one that the device has stays as it is, unless there is an upsert, and a new device
   * is spared the many that a single answer doesn't hold.
   */
  isHistory?: true;
  /** Of such a record that stayed as it is, what becomes of it all the same. */
  follow?: (row: JsonRecord, writing: Writing) => Promise<void>;
  /** Follows rows that were written. Its failure is ignored. */
  after?: (rows: readonly JsonRecord[], writing: Writing) => Promise<void>;
  /** In SQL, the rows that belong to one branch. They go with the first answer for another. */
  ofBranch?: string;
  /**
   * In SQL, what takes away the money of a branch that the device has left. It runs before the new one is asked:
   * 150,000 rupiah must not pay a bill in dollars meanwhile.
   */
  onMove?: string;
  /** What has to end before the backend is asked. Its failure is ignored, as is that of `followUp`. */
  before?: () => Promise<unknown>;
  /** Follows each answer, once all of it is written. */
  followUp?: () => Promise<unknown>;
};

type Writing = { tx: Statements; syncDate: string; branchId: string };

// Each reads the first of the fields that holds anything.
const key = (...fields: string[]): ReadValue => {
  return (row) => readText(firstNonNull(row, ...fields));
};
const text = (...fields: string[]): ReadValue => {
  return (row) => toText(firstNonNull(row, ...fields));
};
const name = (...fields: string[]): ReadValue => {
  return (row) => {
    const read = toText(firstNonNull(row, ...fields));
    return read && oneLine(read);
  };
};
const number = (...fields: string[]): ReadValue => {
  return (row) => toNumber(firstNonNull(row, ...fields));
};
const flag = (field: string, otherwise: 0 | 1): ReadValue => {
  return (row) => toFlag(row[field], otherwise);
};

/** Only a plain no shuts somebody out: whoever it is may have to open the shop. */
const staffFlag: ReadValue = ({ flagActive }) =>
  /^(0|false)$/i.test(readText(flagActive).trim()) ? 0 : 1;

/** Columns that the backend calls by the same names. */
function same(read: (field: string) => ReadValue, ...fields: string[]): Record<string, ReadValue> {
  return Object.fromEntries(fields.map((field) => [field, read(field)]));
}

const digitsOf = (phone: string) =>
  `replace(replace(replace(replace(${phone}, ' ', ''), '-', ''), '+', ''), '.', '')`;

/** The backend may send a number with its digits hidden, or cut. */
const TAKE_FULLER_PHONE = `phone = CASE
  WHEN excluded.phone GLOB '*[*xX•]*' THEN phone
  WHEN phone <> '' AND length(${digitsOf("excluded.phone")}) < length(${digitsOf("phone")}) THEN phone
  ELSE excluded.phone END`;

/**
 * What was changed here holds until the backend has heard of it. It never hears of reservations, so they hold
 * only while it takes the table for a free one, or for that of guests of whom it is still to hear that they have left.
 */
const IS_TABLE_KEPT = `(syncDate IS NULL OR ${IS_NEWER_HERE}) AND (status <> 'dipesan' OR
  NOT ${saysOneOf(WORDS_OF_USE)} OR ${saysOneOf(WORDS_OF_GUESTS, "statusThere")})`;

/** Of the backend's word for a table's state. */
function saysOneOf(words: readonly string[], column = "excluded.status"): string {
  const list = words.map((word) => `'${word}'`).join(", ");
  return `lower(trim(COALESCE(${column}, ''))) IN (${list})`;
}

/**
 * It knows no merged tables either. Whether those that it has for free still are is up to `holdTables`. That it keeps one
 * for guests has been judged by `freeServedTables`, if it has said so before.
 */
const TAKE_TABLE_STATE = `
  status = iif((${IS_TABLE_KEPT}) OR status = 'gabung' OR
    (status = 'kosong' AND statusThere = excluded.status AND
      ${saysOneOf(WORDS_OF_RESERVATION)}), status, excluded.status),
  syncDate = iif(${IS_TABLE_KEPT}, syncDate, COALESCE(excluded.syncDate, datetime('now'))),
  statusThere = iif(${IS_NEWER_HERE}, statusThere, excluded.statusThere)`;

/** All but the ids, by which a known sale goes on to be known. */
const PULLED_SALE: PullDomain["columns"] = {
  ...same(text, "branchId", "terminalId", "userId", "salesDate", "salesMode", "tableNo"),
  ...same(name, "customerName"),
  ...same(number, "subtotal", "discount", ...TOLD_COLUMNS),
  tip: number("tip", "tipAmount"),
  ...same(number, "voucherAmount"),
  ...same(text, "voucherCode"),
  ...same(number, "grandTotal", "paidAmount", "changeAmount"),
  ...same(text, "paymentMethod"),
  ...same(number, "ongkir"),
  status: saleStatus,
  ...same(text, "memberId", "shiftId", "queueNumber"),
};

/** In the order in which they are pulled. */
export const PULL_DOMAINS: readonly PullDomain[] = [
  {
    key: "menu",
    path: ApiPath.pullMenu,
    table: "ms_menu",
    columns: {
      id: key("menuId"),
      menuName: text("name"),
      ...same(text, "categoryId"),
      ...same(number, "price"),
      ...same(text, "imageUrl", "stationId"),
      flagActive: flag("flagActive", 1),
    },
    requireFirst: true,
    after: writeBranchMenu,
  },
  {
    key: "branchmenu",
    path: ApiPath.pullBranchMenu,
    table: "ms_branchmenu",
    keyColumns: 2,
    columns: {
      ...same(key, "branchId", "menuId"),
      ...same(text, "stationId"),
      // Without a quantity the stock isn't counted. A 0 would be sold out with the next sale.
      qty: ({ qty }) => (qty === undefined || qty === null ? null : toNumber(qty)),
      flagSoldOut: flag("flagSoldOut", 0),
      flagActive: flag("flagActive", 1),
    },
    // What was counted here stays.
    upsert: `${take("stationId", "qty", "flagSoldOut", "flagActive", "syncDate")}, soldOutHere = 0`,
  },
  {
    key: "branchsettings",
    path: ApiPath.pullBranchSettings,
    table: "ms_setting",
    keyColumns: 2,
    columns: { ...same(key, "key1", "key2"), ...same(text, "value1", "value2") },
    requireFirst: true,
  },
  {
    key: "user",
    path: ApiPath.pullUser,
    table: "ms_posuser",
    columns: {
      id: key("userId"),
      ...same(text, "username", "branchId", "role"),
      flagActive: staffFlag,
    },
    requireFirst: true,
    upsert: `${take("username", "branchId", "role", "flagActive", "syncDate")},
      pinHash = NULL, password = NULL`,
    after: forgetFormerStaff,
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
    upsert: `${take("tableNo", "sectionId", "capacity")}, ${TAKE_TABLE_STATE}`,
    news: { of: "ms_table", keyOf: ({ id }) => readText(id), comesAgain: true },
    ofBranch: "id NOT GLOB '*[^0-9]*'",
    before: untilTablesTold,
    followUp: async () => {
      await holdTables();
      await postOwedTables();
      // It asks the merchant something else: nobody waits for that.
      void freeServedTables().catch(noteFailure("free the tables of served guests"));
    },
  },
  {
    key: "station",
    path: ApiPath.pullStation,
    table: "ms_station",
    columns: {
      id: key("stationId", "id"),
      ...same(text, "stationName", "printerName", "connection", "printerType"),
      charPerLine: ({ charPerLine }) => toNumber(charPerLine, 32),
      flagDefault: flag("flagDefault", 0),
      flagActive: flag("flagActive", 1),
    },
    // How this device reaches the printer is its own affair.
    upsert: take(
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
    upsert: `${take("memberName", "syncDate")}, ${TAKE_FULLER_PHONE}, ${takeUnlessNewer("depositBalance")}`,
    news: { of: "ms_member", keyOf: ({ id }) => readText(id) },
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
      ...same(number, "amount", "quota"),
      ...same(text, "validFrom", "validTo", "status"),
    },
    requireFirst: true,
    upsert: `${take("voucherCode", "voucherName", "amount", "validFrom", "validTo", "syncDate")},
      ${takeUnlessNewer("quota", "status")}`,
    news: {
      of: "ms_voucher",
      keyOf: ({ voucherCode }) => readText(voucherCode).trim().toUpperCase(),
    },
    onMove: "DELETE FROM ms_voucher",
    after: warnOfKeptVouchers,
  },
  {
    key: "sales",
    path: ApiPath.pullSales,
    table: "tr_saleshead",
    columns: { salesNum: key("salesNum"), client_id: clientIdOf, ...PULLED_SALE },
    requireFirst: true,
    isHistory: true,
    // Other tills change what they have sold: a dish that one has taken back mustn't be refunded here too.
    // Whatever this device has sold or changed itself carries the time of it, and stays as it was sold.
    upsert: `${take(...Object.keys(PULLED_SALE), "syncDate")} WHERE updatedAt IS NULL`,
    news: { of: "tr_saleshead", keyOf: ({ salesNum }) => readText(salesNum) },
    after: writeSaleLines,
    follow: followSale,
  },
  {
    key: "shiftlog",
    path: ApiPath.pullShiftLog,
    table: "tr_shiftlog",
    columns: {
      id: key("shiftId", "id"),
      ...same(text, "branchId", "terminalId", "userId", "shiftName", "clockIn", "clockOut"),
      cashInDrawer: number("cashInDrawer", "startCash"),
      totalSales: number("totalSales"),
      cashActual: number("cashActual", "endCash"),
      cashDiff: number("cashDiff", "diff"),
      status: ({ status }) => toText(status) ?? "OPEN",
    },
    requireFirst: true,
    isHistory: true,
  },
  {
    key: "terminalsettings",
    path: ApiPath.pullTerminalSettings,
    table: "ms_terminalsetting",
    keyColumns: 2,
    columns: {
      ...same(key, "terminalId", "settingKey"),
      ...same(text, "settingValue"),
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
      ...same(number, "value", "maxAmount", "minSpend"),
      ...same(text, "validFrom", "validTo"),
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
      ...same(number, "price", "stock"),
      ...same(text, "gofoodId", "grabId"),
      flagActive: flag("flagActive", 1),
    },
    requireFirst: true,
  },
];

/** What the menu says of the device's own branch. Its stock and printer stations stay. */
async function writeBranchMenu(
  rows: readonly JsonRecord[],
  { tx, syncDate, branchId }: Writing,
): Promise<void> {
  await insertRecords(
    tx,
    "ms_branchmenu",
    rows.map(({ menuId, soldOut, flagActive }) => ({
      branchId,
      menuId: readText(menuId),
      qty: null,
      flagSoldOut: toFlag(soldOut, 0),
      flagActive: toFlag(flagActive, 1),
      syncDate,
    })),
    { onConflict: `(branchId, menuId) DO UPDATE SET ${take("flagSoldOut", "flagActive")}` },
  );
}

/** Their names stay with what they have sold, and nothing here opens with their PIN any more. */
async function forgetFormerStaff(rows: readonly JsonRecord[]): Promise<void> {
  for (const userId of rows.filter((row) => staffFlag(row) === 0).map(key("userId"))) {
    clearGrantsOfUser(readText(userId));
    await removePinHash(readText(userId));
  }
}

async function warnOfKeptVouchers(rows: readonly JsonRecord[], { tx }: Writing): Promise<void> {
  const kept = await tx.query<{ id: string }>("SELECT id FROM ms_voucher WHERE syncDate IS NULL");
  const pulled = new Set(rows.map(({ voucherId }) => readText(voucherId)));
  for (const { id } of kept) {
    if (pulled.has(id)) {
      console.warn(`[pull-voucher] burn lokal belum push dipertahankan: ${id}`);
    }
  }
}

async function writeSaleLines(
  sales: readonly JsonRecord[],
  { tx, syncDate }: Writing,
): Promise<void> {
  const lines = sales.flatMap((sale) => saleLinesOf(sale, syncDate));
  // An answer may come without them.
  for (const salesNum of new Set(lines.map((line) => line.salesNum))) {
    await tx.run("DELETE FROM tr_salesmenu WHERE salesNum = ?", [salesNum]);
  }
  await insertRecords(tx, "tr_salesmenu", lines, { or: "IGNORE" });
}

function saleLinesOf(sale: JsonRecord, syncDate: string) {
  const salesNum = readText(sale.salesNum);
  return readList(sale.items)
    .map(readRecord)
    .filter(({ menuId }) => readText(menuId) !== "")
    .map((item, n) => {
      const qty = toNumber(item.qty, 1);
      const price = toNumber(firstNonNull(item, "unitPrice", "price"));
      const discount = toNumber(item.discount);
      return {
        id: `${salesNum}:i${n}`,
        salesNum,
        client_id: clientIdOf(sale),
        menuId: readText(item.menuId),
        menuName: toText(item.name),
        qty,
        price,
        discount,
        subtotal: qty * price - discount,
        note: toText(item.note),
        syncDate,
      };
    });
}

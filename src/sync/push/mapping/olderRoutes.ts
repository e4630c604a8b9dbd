/**
 * The older routes of the backend, for queued entries that have no route of their own in the
 * merchant's API.
 */

import { ApiPath } from "../../../backend/api/apiPath";
import type { EntryName } from "../../../backend/outbox/entries";
import type { OutboxKind } from "../../../backend/outbox/outboxItem";
import { type JsonRecord, readText } from "../../../base/reading";

const PATH_OF_OP = {
  "move-items": ApiPath.moveItems,
  "move-table": ApiPath.moveTable,
  "voucher-online-claim": ApiPath.voucherOnlineClaim,
  "voucher-online-validate": ApiPath.voucherOnlineValidate,
  "external-voucher-burn": ApiPath.extVoucherBurn,
  "external-voucher-unburn": ApiPath.extVoucherUnburn,
  "external-voucher-validate": ApiPath.extVoucherValidate,
  "order-error-log": ApiPath.orderErrorLog,
  "delivery-push": ApiPath.deliveryPushData,
  "terminal-verify": ApiPath.terminalVerifyNotify,
  "split-bill": ApiPath.splitBill,
  view: ApiPath.pushOrderView,
  "view-by-qr": ApiPath.orderViewByQr,
  "view-quick-service": ApiPath.orderViewQuickService,
  "voucher-template-claim": ApiPath.voucherTemplateClaim,
} as const;

const PATH_OF_KIND = {
  "deposit-topup": ApiPath.depositTopup,
  "member-deposit": ApiPath.depositTopup,
  "member-register": ApiPath.registerMember,
  "voucher-validate": ApiPath.voucherValidate,
  "voucher-lock": ApiPath.voucherLock,
  "voucher-unlock": ApiPath.voucherUnlock,
  "voucher-burn": ApiPath.voucherBurn,
} as const;

/** The names of the outbox entries that have a route of their own in this file. */
export type EntryNameWithOlderRoute = Extract<
  EntryName,
  "receipt" | keyof typeof PATH_OF_OP | keyof typeof PATH_OF_KIND
>;

const PATH_OF_TABLE: Readonly<Record<string, string>> = {
  tr_branchexpense: ApiPath.pushExpense,
  tr_branchexpensedocument: ApiPath.pushExpense,
  tr_memberdeposit: ApiPath.depositTopup,
  tr_shiftlog: ApiPath.pushShiftOpen,
  tr_shiftlogdetail: ApiPath.pushShiftOpen,
};

const WORKFORCE_OPS = /^be-(clock-in|clock-out|cash-open|cash-move|cash-close|eod-close)$/;

/** Returns the older route for a queued entry; undefined if it has none. */
export function pathFor(kind: OutboxKind, payload: JsonRecord): string | undefined {
  const tablePath = tablePushPath(readText(payload.table));
  if (kind === "receipt") return ApiPath.receiptEmail;
  if (kind !== "other") return tablePath ?? ApiPath.pushOrderFinish;
  const op = readText(payload.op);
  if (WORKFORCE_OPS.test(op)) return undefined;
  return findPath(PATH_OF_OP, op) ?? findPath(PATH_OF_KIND, readText(payload.kind)) ?? tablePath;
}

const findPath = (paths: Readonly<Record<string, string>>, name: string) => paths[name];

/**
 * Returns the route for a changed database row. Returns undefined for master data, whose rows are
 * never sent.
 */
export function tablePushPath(table: string): string | undefined {
  return PATH_OF_TABLE[table] ?? (table.startsWith("tr_") ? ApiPath.pushOrderFinish : undefined);
}

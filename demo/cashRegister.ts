import { dbNowInTz } from "../src/base/time/format";
import { type Branch, inBranchLanguage } from "./branches";
import type { DemoExpense } from "./expenses";
import type { DemoTable } from "./floor";
import type { DemoOrder, DemoPayment } from "./orders";

/**
 * The shifts and cash sessions since the backend's start. Earlier shifts are in the example
 * history.
 */
export type CashRegister = {
  shifts: DemoShift[];
  sessions: DemoCashSession[];
  /** Closed days with their branch, such as "B001 2026-01-31". */
  endedDays: Set<string>;
  /** The answers to accepted requests, by address and idempotency key. */
  answers: Map<string, unknown>;
};

export type DemoShift = {
  id: number;
  userId: string;
  /** The terminal at which the user has clocked in. Empty if the till sent no known terminal. */
  terminalId: string;
  clockIn: string;
  clockOut?: string;
};

/** A cash session: one drawer from its opening to its count. */
export type DemoCashSession = {
  id: number;
  branchId: string;
  terminalId: string;
  status: "OPEN" | "PENDING_REVIEW" | "CLOSED";
  openedBy: string;
  openingCash: number;
  /** ISO time, as is `closedAt`. */
  openedAt: string;
  closedAt?: string;
  movements: DemoCashMovement[];
  notes: string[];
  /** The cash that was counted at the end. */
  actualCash?: number;
  approvedBy?: string;
};

type DemoCashMovement = {
  id: number;
  type: (typeof MOVEMENT_TYPES)[number];
  amount: number;
  reason: string;
};

export const MOVEMENT_TYPES = ["PAID_IN", "PAID_OUT", "CASH_DROP"] as const;

export function createCashRegister(): CashRegister {
  return { shifts: [], sessions: [], endedDays: new Set(), answers: new Map() };
}

type CashRecords = {
  orders: readonly DemoOrder[];
  /** The sales of the example history. Their refunds can be paid out of today's drawer. */
  books: { sales: readonly DemoOrder[] };
  floor: { expenses: readonly DemoExpense[] };
};

/**
 * The cash that a drawer should hold: its float and cash payments, minus cash refunds and expenses,
 * plus or minus its cash movements. Petty cash and members' cash top-ups are among the movements.
 */
export function expectedCash(
  session: DemoCashSession,
  { orders: today, books, floor }: CashRecords,
): number {
  const orders = [...today, ...books.sales];
  const spent = floor.expenses
    .filter(({ kind, cashSessionId }) => kind === "EXPENSE" && cashSessionId === session.id)
    .map(({ amount }) => amount);
  const moved = session.movements.map(({ type, amount }) =>
    type === "PAID_IN" ? amount : -amount,
  );
  const isOwn = ({ cashSessionId }: { cashSessionId?: number }) => cashSessionId === session.id;
  const sold = orders.flatMap(({ payments }) => payments.filter(isOwn).map(cashPartOf));
  const returned = orders.flatMap(({ refunds }) => refunds.filter(isOwn).map(({ cash }) => -cash));
  return [...moved, ...spent, ...sold, ...returned].reduce(
    (sum, amount) => sum + amount,
    session.openingCash,
  );
}

/** The part of a payment that was made in cash. */
export function cashPartOf({ method, amount, parts = [{ method, amount }] }: DemoPayment): number {
  const cash = parts.filter((part) => part.method === "CASH_ON_COUNTER");
  return cash.reduce((sum, part) => sum + part.amount, 0);
}

export function addCashMovement(
  { sessions }: CashRegister,
  { movements }: DemoCashSession,
  movement: Omit<DemoCashMovement, "id">,
): DemoCashMovement {
  const id = 701 + sessions.flatMap((each) => each.movements).length;
  const booked = { id, ...movement };
  movements.push(booked);
  return booked;
}

/**
 * The terminal's open cash session. If several are open, it is the one that was opened last: tills
 * report events in the sequence in which they happened, so a request without a session id means the
 * newest one.
 */
export const findOpenCashSession = ({ sessions }: CashRegister, terminalId: string) =>
  sessions.findLast((each) => each.terminalId === terminalId && each.status === "OPEN");

/**
 * Whether the order's guests probably still have to pay, so that the cash session must stay open.
 * The status "UNPAID" alone doesn't show that: an order that was paid only by deposit or transfer
 * keeps this status, because tills don't report such payments. So an unpaid order only counts after
 * a till has tried to report a payment for it, or while its guests sit at their table.
 */
export function isPaymentExpected(
  order: DemoOrder,
  { tables }: { tables: readonly DemoTable[] },
): boolean {
  const { branchId, tableNumber, seatedSince, payments, isBilled } = order;
  if (order.paymentStatus !== "UNPAID" || order.status === "CANCELLED") return false;
  const isSeated = tables.some(
    (table) =>
      table.branchId === branchId &&
      table.tableNumber === tableNumber &&
      table.status === "OCCUPIED" &&
      table.statusSince === seatedSince,
  );
  return isBilled || payments.length > 0 || isSeated;
}

/** A manager must approve a count that differs from the expected cash by more than this. */
export const cashDifferenceLimit = ({ currency }: Branch) => (currency === "AUD" ? 5 : 20_000);

/** Updates on each terminal whether it has an open shift and an open cash session. */
export function updateShiftFlags({
  branches,
  cashRegister,
}: {
  branches: readonly Branch[];
  cashRegister: CashRegister;
}): void {
  const { shifts, sessions } = cashRegister;
  for (const terminal of branches.flatMap(({ terminals }) => terminals)) {
    const isOwn = ({ terminalId }: { terminalId: string }) => terminalId === terminal.id;
    terminal.isShiftOpen = shifts.some((shift) => isOwn(shift) && !shift.clockOut);
    terminal.isCashOpen = sessions.some((each) => isOwn(each) && each.status === "OPEN");
  }
}

/** Today's date in the branch's time zone. */
export const businessDateOf = ({ timezone }: Branch) =>
  dbNowInTz(new Date(), timezone).slice(0, 10);

/** Lists what must be done before the branch can close its day. */
export function findDayCloseBlockers(branch: Branch, { sessions }: CashRegister): string[] {
  return sessions.flatMap(({ id, branchId, status }) => {
    if (branchId !== branch.id || status === "CLOSED") return [];
    return status === "OPEN"
      ? inBranchLanguage(
          branch,
          `Sesi kas ${id} belum ditutup.`,
          `Cash session ${id} is still open.`,
        )
      : inBranchLanguage(
          branch,
          `Selisih sesi kas ${id} belum disetujui manajer.`,
          `The difference in cash session ${id} awaits a manager.`,
        );
  });
}

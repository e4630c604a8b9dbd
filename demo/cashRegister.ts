import { dbNowInTz } from "../src/base/time/format";
import { type Branch, say } from "./branches";
import type { DemoExpense } from "./expenses";
import type { DemoTable } from "./floor";
import type { DemoOrder, DemoPayment } from "./orders";

/** Who is at work, and what should be in the drawers. */
export type CashRegister = {
  shifts: DemoShift[];
  sessions: DemoCashSession[];
  /** The days that branches have ended, such as "B001 2026-01-31". */
  endedDays: Set<string>;
  /** The answers to accepted requests, by address and idempotency key. */
  answers: Map<string, unknown>;
};

export type DemoShift = {
  id: number;
  userId: string;
  /** Empty when the till didn't say which it is. */
  terminalId: string;
  clockIn: string;
  clockOut?: string;
};

/** A drawer from one count to the next. */
export type DemoCashSession = {
  id: number;
  branchId: string;
  terminalId: string;
  status: "OPEN" | "PENDING_REVIEW" | "CLOSED";
  openedBy: string;
  openingCash: number;
  /** ISO times. */
  openedAt: string;
  closedAt?: string;
  movements: DemoCashMovement[];
  notes: string[];
  /** What was counted at the end. */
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

type Booked = {
  orders: readonly DemoOrder[];
  /** Money of earlier sales may be given back out of a drawer of today. */
  books: { sales: readonly DemoOrder[] };
  floor: { expenses: readonly DemoExpense[] };
};

/**
 * What a drawer should hold after its movements, its expenses and the orders that were paid into
 * it. Petty cash is among the movements, and what members paid in.
 */
export function expectedCash(
  session: DemoCashSession,
  { orders: today, books, floor }: Booked,
): number {
  const orders = [...today, ...books.sales];
  const spent = floor.expenses
    .filter(({ kind, cashSessionId }) => kind === "EXPENSE" && cashSessionId === session.id)
    .map(({ amount }) => amount);
  const moved = session.movements.map(({ type, amount }) =>
    type === "PAID_IN" ? amount : -amount,
  );
  const isHere = ({ cashSessionId }: { cashSessionId?: number }) => cashSessionId === session.id;
  const sold = orders.flatMap(({ payments }) => payments.filter(isHere).map(inCash));
  const returned = orders.flatMap(({ refunds }) => refunds.filter(isHere).map(({ cash }) => -cash));
  return [...moved, ...spent, ...sold, ...returned].reduce(
    (sum, amount) => sum + amount,
    session.openingCash,
  );
}

export function inCash({ method, amount, parts = [{ method, amount }] }: DemoPayment): number {
  const cash = parts.filter((part) => part.method === "CASH_ON_COUNTER");
  return cash.reduce((sum, part) => sum + part.amount, 0);
}

export function moveCash(
  { sessions }: CashRegister,
  { movements }: DemoCashSession,
  movement: Omit<DemoCashMovement, "id">,
): DemoCashMovement {
  const id = 701 + sessions.flatMap((each) => each.movements).length;
  const booked = { id, ...movement };
  movements.push(booked);
  return booked;
}

/** Tills tell in the order in which it happened: what names no drawer lies in the one that was opened last. */
export const openDrawerAt = ({ sessions }: CashRegister, terminalId: string) =>
  sessions.findLast((each) => each.terminalId === terminalId && each.status === "OPEN");

/**
 * Whether money for an order may still come into the drawer. The merchant never hears of what a deposit or a transfer
 * has paid, so an order counts only once its payment has begun, or while its guests stay at their table.
 */
export function isAwaited(order: DemoOrder, { tables }: { tables: readonly DemoTable[] }): boolean {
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

/** A count that is further off than this needs a manager's word. */
export const reviewAbove = ({ currency }: Branch) => (currency === "AUD" ? 5 : 20_000);

/** Lets the terminals know what is open at them. */
export function noteOpenDrawers({
  branches,
  cashRegister,
}: {
  branches: readonly Branch[];
  cashRegister: CashRegister;
}): void {
  const { shifts, sessions } = cashRegister;
  for (const terminal of branches.flatMap(({ terminals }) => terminals)) {
    const isHere = ({ terminalId }: { terminalId: string }) => terminalId === terminal.id;
    terminal.isShiftOpen = shifts.some((shift) => isHere(shift) && !shift.clockOut);
    terminal.isCashOpen = sessions.some((each) => isHere(each) && each.status === "OPEN");
  }
}

/** The branch's present day. */
export const businessDateOf = ({ timezone }: Branch) =>
  dbNowInTz(new Date(), timezone).slice(0, 10);

/** What has to be settled before the branch can end its day. */
export function blockersOf(branch: Branch, { sessions }: CashRegister): string[] {
  return sessions.flatMap(({ id, branchId, status }) => {
    if (branchId !== branch.id || status === "CLOSED") return [];
    return status === "OPEN"
      ? say(branch, `Sesi kas ${id} belum ditutup.`, `Cash session ${id} is still open.`)
      : say(
          branch,
          `Selisih sesi kas ${id} belum disetujui manajer.`,
          `The difference in cash session ${id} awaits a manager.`,
        );
  });
}

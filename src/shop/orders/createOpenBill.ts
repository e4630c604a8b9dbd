import { createTroubleLog } from "../../base/appLog";
import { tr } from "../../base/i18n/lookup";
import { createListeners, type Unsubscribe } from "../../base/listeners";
import { whatCounts } from "../../base/whatCounts";
import { getBranchId } from "../../session/binding";
import { giveBackVoucher } from "../vouchers/voucherOperations";
import { type Bill, decideMode } from "./bill";
import { toNewOrder } from "./handOn";
import { activeLines, type CartLines, lineKeys } from "./lines";
import { drawSalesNum } from "./savedBills";
import { type BillToStore, storeBill } from "./storeBill";
import { beginForOthers, isForSameGuests } from "./whoseOrder";

export type OpenBill = {
  get: () => Bill;
  /** Another one with each bill that takes the place of the former. */
  getOrder: () => number;
  /** The key of the line that was changed last. */
  getChangedLine: () => string;
  subscribe: (listener: () => void) => Unsubscribe;
  change: (change: (bill: Bill) => Bill) => void;
  /** The order has changed elsewhere: as `change`, but it stays stored, and its guests are the same wherever they sit. */
  follow: (change: (bill: Bill) => Bill) => void;
  /** Whoever was named since the last dish went has no part in what becomes of the emptied order. */
  turnToOthers: () => void;
  /** Goes on with a bill that is among the saved ones as it is. */
  load: (bill: Bill) => void;
  /** Whether it stands among the saved ones as it is now. */
  isStored: () => boolean;
  /** Puts it there. Rejects when that couldn't be done. `isKeptByTill`: nobody has left it or asked for it. */
  save: (isKeptByTill?: boolean) => Promise<void>;
  noteStored: (isStored: boolean) => void;
  /** What would be lost with the app; null when there is nothing. */
  findUnsaved: () => BillToStore | null;
  /** Hears the number of an emptied order once the cashier has turned to others. */
  subscribeLeft: (listener: (salesNum: string) => void) => Unsubscribe;
  /** It is being paid. Gives the way to take that back, with the number under which it was paid in part. */
  release: () => TakeBack;
  /** The screen has gone. */
  close: () => void;
};

/** `isStored`: it has just been stored under that number, as it is. */
export type TakeBack = (salesNum?: string, isStored?: boolean) => void;

let orders = 0;

const countOrder = () => {
  orders += 1;
  return orders;
};

/** For the cashier screen, which holds it as long as it is there (`holdOpenBill`). */
export function createOpenBill(initial: Bill): OpenBill {
  const { subscribe, notify } = createListeners();
  const left = createListeners<[salesNum: string]>();
  const branchId = getBranchId();
  let bill = initial;
  let order = countOrder();
  let changedLine = "";
  let stored: Bill | null = null;
  /** As it was with its last dish, until its guests or others order again. */
  let emptied: Bill | null = null;
  let isPaying = false;
  let isClosed = false;

  const save = async (isKeptByTill = false) => {
    const salesNum = bill.salesNum || (await drawSalesNum());
    if (salesNum !== bill.salesNum) bill = { ...bill, salesNum };
    bill = decideMode(bill);
    const saved = bill;
    await storeBill({ ...toNewOrder(saved), branchId, ...whatCounts({ isKeptByTill }) });
    stored = saved;
    notify();
  };

  const isSafe = () => isPaying || bill === stored;
  const isEmpty = () => activeLines(bill.lines).length === 0;
  const leave = () => {
    if (isSafe()) return;
    if (isEmpty()) leaveVoucher(bill, stored);
    else void save().catch((error) => logTrouble(tr("shift_db_error"), String(error)));
  };

  const change = (make: (bill: Bill) => Bill, isDecided = false, isElsewhere = false) => {
    const made = make(bill);
    const former = emptied;
    const isDue = isDecided || made.lines.length > 0;
    const isForOthers = !!former && isDue && !isForSameGuests(made, former);
    const next = isForOthers ? beginForOthers(made, former) : made;
    if (next === bill) return;
    changedLine = findChangedLine(bill.lines, next.lines) ?? changedLine;
    const isOther = bill.salesNum !== "" && next.salesNum === "";
    if (!isElsewhere) leaveVoucher(bill, next, isOther ? stored : null);
    const isEmptied = next.salesNum !== "" && next.lines.length === 0;
    emptied = isEmptied ? (former ?? bill) : null;
    bill = next;
    if (isForOthers) stored = null;
    notify();
    if (isForOthers) left.notify(former.salesNum);
  };

  const noteStored = (isStored: boolean) => {
    if (isStored) bill = decideMode(bill);
    stored = isStored ? bill : null;
    notify();
  };

  return {
    subscribe,
    subscribeLeft: left.subscribe,
    save,
    get: () => bill,
    getOrder: () => order,
    getChangedLine: () => changedLine,
    change: (make) => change(make),
    follow(make) {
      const wasStored = bill === stored;
      change(make, false, true);
      if (emptied) emptied = { ...emptied, table: bill.table };
      if (wasStored) noteStored(true);
    },
    turnToOthers: () => change((now) => now, true),
    load(loaded) {
      const former = emptied;
      if (bill !== stored) leaveVoucher(bill, loaded, stored);
      bill = loaded;
      order = countOrder();
      stored = loaded;
      emptied = null;
      changedLine = "";
      notify();
      if (former && former.salesNum !== loaded.salesNum) left.notify(former.salesNum);
    },
    isStored: () => bill === stored,
    noteStored,
    findUnsaved: () => (isSafe() || isEmpty() ? null : { ...toNewOrder(bill), branchId }),
    release() {
      isPaying = true;
      return (salesNum, isStored = false) => {
        if (!isPaying) return;
        isPaying = false;
        if (salesNum) {
          const wasStored = bill === stored;
          change((now) => ({ ...now, salesNum }));
          noteStored(isStored || wasStored);
        }
        if (isClosed) leave();
      };
    },
    close() {
      isClosed = true;
      leave();
      if (emptied) left.notify(emptied.salesNum);
    },
  };
}

const logTrouble = createTroubleLog("order");

/** All ways on which a voucher comes off the order lead here. What still has it goes on having it. */
function leaveVoucher({ voucher }: Bill, ...others: readonly (Bill | null)[]): void {
  const isKept = others.some((other) => other?.voucher?.code === voucher?.code);
  if (voucher && !isKept) void giveBackVoucher(voucher.code);
}

function findChangedLine(before: CartLines, after: CartLines): string | undefined {
  const known = new Set(before);
  const index = after.findLastIndex((line) => !known.has(line));
  return lineKeys(after)[index];
}

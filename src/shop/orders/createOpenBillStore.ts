import { createProblemLog } from "../../base/appLog";
import { tr } from "../../base/i18n/lookup";
import { createListeners, type Unsubscribe } from "../../base/listeners";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { getBranchId } from "../../session/binding";
import { releaseVoucherOfOrder } from "../vouchers/voucherOperations";
import { type Bill, dropValuesOfFormerMode } from "./bill";
import { toNewOrder } from "./billParams";
import { activeLines, type CartLines, lineKeys } from "./lines";
import { drawSalesNum } from "./savedBills";
import { type BillToStore, storeBill } from "./storeBill";
import { beginOrderForNextGuests, isForSameGuests } from "./whoseOrder";

export type OpenBillStore = {
  get: () => Bill;
  /**
   * A number that `load` changes. It shows whether another bill was opened on the screen. It isn't
   * the sales number.
   */
  getOrder: () => number;
  /**
   * The key (`lineKeys`) of the line that was added or changed last; empty if there is none. That
   * line may have been removed since.
   */
  getChangedLine: () => string;
  subscribe: (listener: () => void) => Unsubscribe;
  change: (change: (bill: Bill) => Bill) => void;
  /**
   * Repeats a change that was already made to the saved bill, such as a move to another table. If
   * the open bill had no unsaved changes before, it has none afterwards.
   */
  follow: (change: (bill: Bill) => Bill) => void;
  /**
   * Begins a new order if the cashier has removed all dishes of the former one, and what they have
   * entered since, such as another table, is for other guests (`isForSameGuests`).
   */
  beginOrderIfForOthers: () => void;
  /**
   * Replaces the bill with another one, which counts as saved. Unsaved changes of the former bill
   * are lost.
   */
  load: (bill: Bill) => void;
  /** Whether the bill was saved, or opened with `load`, and hasn't been changed since. */
  isStored: () => boolean;
  /**
   * Saves the bill. Rejects if that fails. `isKeptByTill`: true if the till saves the bill by
   * itself, without being asked by the cashier.
   */
  save: (isKeptByTill?: boolean) => Promise<void>;
  /** Sets whether the bill counts as saved. */
  noteStored: (isStored: boolean) => void;
  /** The bill, if it would be lost when the app ends; null if it is empty, saved or being paid. */
  findUnsaved: () => BillToStore | null;
  /**
   * Calls the listener if the cashier removes all dishes of an order and then begins or opens
   * another order, or closes the screen. `salesNum`: the number of the order without dishes.
   */
  subscribeLeft: (listener: (salesNum: string) => void) => Unsubscribe;
  /**
   * Marks the bill as being paid: it isn't saved when the cashier screen closes. The returned
   * function ends this. Call that function if the guests haven't paid the whole bill.
   */
  release: () => EndPaying;
  /**
   * Saves the bill, unless it is already saved, has no dishes or is being paid. Call it when the
   * cashier screen closes.
   */
  close: () => void;
};

/**
 * Removes the mark "being paid" from a bill. From then on, the bill is saved as usual when the
 * cashier screen closes. If that screen is closed already, the bill is saved now. `salesNum`: the
 * number that the order got for the payment. `isStored`: true if the bill is already saved under
 * that number.
 */
export type EndPaying = (salesNum?: string, isStored?: boolean) => void;

let lastLoadId = 0;

const createLoadId = () => {
  lastLoadId += 1;
  return lastLoadId;
};

/**
 * Creates the store for the bill on the cashier screen. That screen then passes it to
 * `setOpenBill`, so that other screens can use the bill.
 */
export function createOpenBillStore(initial: Bill): OpenBillStore {
  const { subscribe, notify } = createListeners();
  const leftListeners = createListeners<[salesNum: string]>();
  const branchId = getBranchId();
  let bill = initial;
  let loadId = createLoadId();
  let changedLine = "";
  let lastSaved: Bill | null = null;
  /**
   * The bill as it was before the cashier removed its last dish. null while the bill has dishes, or
   * if it has no number.
   */
  let lastBillWithDishes: Bill | null = null;
  let isPaying = false;
  let isClosed = false;

  const save = async (isKeptByTill = false) => {
    const salesNum = bill.salesNum || (await drawSalesNum());
    if (salesNum !== bill.salesNum) bill = { ...bill, salesNum };
    bill = dropValuesOfFormerMode(bill);
    const saved = bill;
    await storeBill({ ...toNewOrder(saved), branchId, ...withoutEmptyFields({ isKeptByTill }) });
    lastSaved = saved;
    notify();
  };

  const isSavedOrPaying = () => isPaying || bill === lastSaved;
  const isEmpty = () => activeLines(bill.lines).length === 0;
  const saveAfterClosing = () => {
    if (isSavedOrPaying()) return;
    if (isEmpty()) releaseUnusedVoucher(bill, lastSaved);
    else void save().catch((error) => logProblem(tr("shift_db_error"), String(error)));
  };

  const change = (edit: (bill: Bill) => Bill, isChoiceFinal = false, isRepeated = false) => {
    const edited = edit(bill);
    const former = lastBillWithDishes;
    const isTimeToDecide = isChoiceFinal || edited.lines.length > 0;
    const isForNextGuests = !!former && isTimeToDecide && !isForSameGuests(edited, former);
    const next = isForNextGuests ? beginOrderForNextGuests(edited, former) : edited;
    if (next === bill) return;
    changedLine = findChangedLine(bill.lines, next.lines) ?? changedLine;
    const hasLostNumber = bill.salesNum !== "" && next.salesNum === "";
    if (!isRepeated) releaseUnusedVoucher(bill, next, hasLostNumber ? lastSaved : null);
    const isWithoutDishes = next.salesNum !== "" && next.lines.length === 0;
    lastBillWithDishes = isWithoutDishes ? (former ?? bill) : null;
    bill = next;
    if (isForNextGuests) lastSaved = null;
    notify();
    if (isForNextGuests) leftListeners.notify(former.salesNum);
  };

  const setStored = (isStored: boolean) => {
    if (isStored) bill = dropValuesOfFormerMode(bill);
    lastSaved = isStored ? bill : null;
    notify();
  };

  return {
    subscribe,
    subscribeLeft: leftListeners.subscribe,
    save,
    get: () => bill,
    getOrder: () => loadId,
    getChangedLine: () => changedLine,
    change: (edit) => change(edit),
    follow(edit) {
      const wasStored = bill === lastSaved;
      change(edit, false, true);
      if (lastBillWithDishes) lastBillWithDishes = { ...lastBillWithDishes, table: bill.table };
      if (wasStored) setStored(true);
    },
    beginOrderIfForOthers: () => change((current) => current, true),
    load(loaded) {
      const former = lastBillWithDishes;
      if (bill !== lastSaved) releaseUnusedVoucher(bill, loaded, lastSaved);
      bill = loaded;
      loadId = createLoadId();
      lastSaved = loaded;
      lastBillWithDishes = null;
      changedLine = "";
      notify();
      if (former && former.salesNum !== loaded.salesNum) leftListeners.notify(former.salesNum);
    },
    isStored: () => bill === lastSaved,
    noteStored: setStored,
    findUnsaved: () => (isSavedOrPaying() || isEmpty() ? null : { ...toNewOrder(bill), branchId }),
    release() {
      isPaying = true;
      return (salesNum, isStored = false) => {
        if (!isPaying) return;
        isPaying = false;
        if (salesNum) {
          const wasStored = bill === lastSaved;
          change((current) => ({ ...current, salesNum }));
          setStored(isStored || wasStored);
        }
        if (isClosed) saveAfterClosing();
      };
    },
    close() {
      isClosed = true;
      saveAfterClosing();
      if (lastBillWithDishes) leftListeners.notify(lastBillWithDishes.salesNum);
    },
  };
}

const logProblem = createProblemLog("order");

/**
 * Makes the bill's voucher usable for other orders again. Does nothing if one of the bills in
 * `others` has the same voucher.
 */
function releaseUnusedVoucher({ voucher }: Bill, ...others: readonly (Bill | null)[]): void {
  const isStillUsed = others.some((other) => other?.voucher?.code === voucher?.code);
  if (voucher && !isStillUsed) void releaseVoucherOfOrder(voucher.code);
}

function findChangedLine(before: CartLines, after: CartLines): string | undefined {
  const formerLines = new Set(before);
  const index = after.findLastIndex((line) => !formerLines.has(line));
  return lineKeys(after)[index];
}

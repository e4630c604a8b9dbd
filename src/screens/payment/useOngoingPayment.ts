import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffect, useRef, useState } from "react";
import { getCachedTipEnabled, subscribeTipFlag } from "../../backend/merchant/cachedMerchant";
import { appAlert } from "../../base/alerts";
import {
  calculatePayAmounts,
  type PayAmounts,
  type PayEntries,
} from "../../shop/payment/calculatePayAmounts";
import type { PayBillWithCollected } from "../../shop/payment/collected";
import type { PayBill } from "../../shop/payment/payBill";
import type { Payment } from "../../shop/payment/payment";
import { findPinRequirement } from "../../shop/payment/pinGate";
import { refreshPinRules } from "../../shop/payment/posPin";
import { withSaleMember } from "../../shop/payment/saleMember";
import { addSplit, clampSplits, type SplitTender } from "../../shop/payment/splitTenders";
import { holdPhotoDuring } from "../../shop/photos/photoFiles";
import { toBackendPayments } from "../../shop/sales/backendMethod";
import type { SalePaymentEntry } from "../../shop/sales/saleInput";
import type { AppliedVoucher } from "../../shop/vouchers/appliedVoucher";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { type PinPrompt, useManagerPinPrompt } from "./useManagerPinPrompt";
import { useOrderBeingPaid } from "./useOrderBeingPaid";
import { usePaymentCommit } from "./usePaymentCommit";

/** The payment that closes the bill. It pays the whole amount that is still due. */
type ClosingTender = Omit<SalePaymentEntry, "amount"> & {
  /** The amount that the guest hands over. By default the amount due; only cash can be more. */
  handed?: number;
  approvedBy?: string;
};

/**
 * What the running payment waits for: the upload of the photo, the payment settings, the member's
 * balance, or saving.
 */
type PayWait = "photo" | "settings" | "balance" | "storing";

export type OngoingPayment = {
  bill: PayBill;
  state: PayEntries;
  amounts: PayAmounts;
  takesTips: boolean;
  /** True while a payment is being made. No other payment can begin then. */
  isBusy: boolean;
  waitsFor: PayWait;
  /**
   * True if no payments are allowed, for example because the last contact with the backend was too
   * long ago.
   */
  isBlocked: boolean;
  setTip: (tip: Pick<PayEntries, "tipChoice" | "tipText">) => void;
  setVoucher: (voucher: AppliedVoucher | null) => void;
  addTender: (tender: Parameters<typeof addSplit>[1]) => void;
  removeTender: (id: string) => void;
  close: (tender: ClosingTender) => Promise<void>;
  /**
   * Runs the steps that come before a payment, such as reading a balance. No other payment can
   * begin meanwhile. `work` calls `book` to close the bill.
   */
  begin: (waitsFor: PayWait, work: () => Promise<unknown>) => Promise<void>;
  book: (tender: ClosingTender) => Promise<void>;
  /**
   * Call it before a slow request. The returned function says whether the answer is still wanted:
   * it isn't if the cashier has left the screen or has begun another payment meanwhile.
   */
  watch: () => () => boolean;
  /** Saves the order with all payments taken so far. Rejects if it can't be saved. */
  keepOrder: () => Promise<{ salesNum: string; clientId: string }>;
  /**
   * Deletes the payments taken so far, and the voucher and the tip that were entered here. Call it
   * when the guests have got their money back.
   */
  forget: () => Promise<void>;
  pinPrompt: PinPrompt;
};

type Proof = { isRequired: boolean; photo: string; uploadProof: () => Promise<string> };

/** Manages the payments of a bill, from the first one until the sale is saved. */
export function useOngoingPayment(
  initialBill: PayBillWithCollected,
  proof: Proof,
  isBlocked: boolean,
): OngoingPayment {
  const { t } = useLang();
  const [isBusy, run] = useBusy();
  const [waitsFor, setWaitsFor] = useState<PayWait>("storing");
  const commit = usePaymentCommit();
  const pinPrompt = useManagerPinPrompt();
  const [takesTips, setTakesTips] = useState(getCachedTipEnabled);
  useEffect(() => subscribeTipFlag(setTakesTips), []);
  useEffect(() => void refreshPinRules(), []);
  const [state, setState] = useState<PayEntries>(() => {
    const { collected } = initialBill;
    if (collected) {
      // The order may have got its own voucher since these payments were stored. A bill can only
      // have one voucher, so the stored one is dropped.
      const voucher = initialBill.voucher?.code || initialBill.isShare ? null : collected.voucher;
      const { due } = calculatePayAmounts(initialBill, { ...collected, voucher }, takesTips);
      return { ...collected, voucher, tenders: clampSplits(collected.tenders, due) };
    }
    return createEntries(initialBill);
  });
  const { salesNum, readSalesNum, getClientId, keepOrder, forget } = useOrderBeingPaid(
    initialBill,
    state,
  );
  const bill = { ...initialBill, salesNum };
  const amounts = calculatePayAmounts(bill, state, takesTips);

  const stepCount = useRef(0);
  const invalidateWatches = useCallback(() => {
    stepCount.current += 1;
  }, []);
  useFocusEffect(useCallback(() => invalidateWatches, [invalidateWatches]));
  const watch = () => {
    const step = stepCount.current;
    return () => step === stepCount.current;
  };

  /**
   * Changes the tip or the voucher. If less is due then, lowers the last payments to match. Cash
   * isn't lowered: the cashier gives the difference back as change.
   */
  const change = (next: Partial<PayEntries>) => {
    const changed = { ...state, ...next };
    const { due } = calculatePayAmounts(bill, changed, takesTips);
    const limit = next.voucher ? Math.max(0, bill.total - next.voucher.amount) : due;
    setState({ ...changed, tenders: clampSplits(changed.tenders, limit) });
  };
  const setTenders = (make: (tenders: readonly SplitTender[]) => readonly SplitTender[]) =>
    setState((current) => ({ ...current, tenders: make(current.tenders) }));

  const buildPayment = async (tender: ClosingTender): Promise<Payment> => {
    const { handed = amounts.remaining, approvedBy, ...last } = tender;
    const cash = amounts.collected + amounts.change + handed;
    const earlier = amounts.parts.map(({ id, label, ...entry }) => entry);
    // If the payments taken so far cover the whole bill, the last of them closes it.
    const lastTender = amounts.remaining === 0 ? earlier.at(-1) : undefined;
    const closingTender = lastTender ?? last;
    const closingPayments = lastTender ? [] : [{ ...last, amount: amounts.remaining }];
    return {
      bill: { ...bill, salesNum: await readSalesNum() },
      payments: amounts.isCovered ? [] : [...earlier, ...closingPayments],
      method: closingTender.method,
      grandTotal: amounts.due,
      clientId: await getClientId(),
      cash,
      change: cash - amounts.due,
      ...(closingTender.approvalCode && { approvalCode: closingTender.approvalCode }),
      ...(approvedBy && { approvedBy }),
      guests: withSaleMember(bill.guests, [...state.tenders, closingTender]),
      delivery: amounts.delivery,
      discount: amounts.discount,
      voucherCode: amounts.voucherCode,
      tip: amounts.tip,
    };
  };

  const showHoldAlert = () => appAlert(t("pay_hold_unpaid_title"), t("pay_hold_unpaid"));

  const begin: OngoingPayment["begin"] = (firstWait, work) =>
    run(() => {
      invalidateWatches();
      setWaitsFor(firstWait);
      return holdPhotoDuring(proof.photo, work);
    });

  const book: OngoingPayment["book"] = async (tender) => {
    try {
      const payment = await buildPayment(tender);
      if (toBackendPayments(payment.method, payment.payments) === null && !amounts.isCovered) {
        await commit(payment);
        return;
      }
      // No photo is needed if nothing was paid.
      if (proof.isRequired && !amounts.isCovered) {
        setWaitsFor("photo");
        payment.proofUrl = await proof.uploadProof();
        if (!payment.proofUrl) {
          const reasonKey = proof.photo ? "pay_proof_upload_fail" : "pay_proof_required";
          return appAlert(t("pay_proof_required"), t(reasonKey));
        }
      }
      setWaitsFor("settings");
      const decision = await findPinRequirement(payment.bill.salesNum);
      if (decision === "hold") return showHoldAlert();
      if (decision === "ask") {
        const pinResult = await pinPrompt.judge(payment);
        if (pinResult === "offline") showHoldAlert();
        if (!pinResult || pinResult === "offline") return;
        payment.isSettled = pinResult.isSettled;
      }
      setWaitsFor("storing");
      await commit(payment);
    } catch {
      showHoldAlert();
    }
  };

  return {
    bill,
    state,
    amounts,
    takesTips,
    isBusy,
    waitsFor,
    isBlocked,
    begin,
    book,
    watch,
    keepOrder,
    forget: () => {
      // Clears the payments here too. Otherwise they would count again if the cashier returns to
      // this screen.
      setState(createEntries(initialBill));
      return forget();
    },
    pinPrompt,
    close: (tender) => begin("storing", () => book(tender)),
    setTip: change,
    // Removing a voucher doesn't restore payments that were reduced because of it.
    setVoucher: (voucher) =>
      voucher ? change({ voucher, voucherFor: bill.total }) : setState({ ...state, voucher }),
    addTender: (tender) => setTenders((tenders) => addSplit(tenders, tender)),
    removeTender: (id) => setTenders((tenders) => tenders.filter((each) => each.id !== id)),
  };
}

const createEntries = ({ tip }: PayBill): PayEntries => ({
  voucher: null,
  tipChoice: tip > 0 ? "custom" : "none",
  tipText: tip > 0 ? String(tip) : "",
  tenders: [],
});

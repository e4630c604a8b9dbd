import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffect, useRef, useState } from "react";
import { getCachedTipEnabled, subscribeTipFlag } from "../../backend/merchant/cachedMerchant";
import { appAlert } from "../../base/alerts";
import { withMember } from "../../shop/payment/billMember";
import type { OpenedBill } from "../../shop/payment/collected";
import { type PayAmounts, type PayState, payAmounts } from "../../shop/payment/payAmounts";
import type { PayBill } from "../../shop/payment/payBill";
import type { Payment } from "../../shop/payment/payment";
import { decideOnPin } from "../../shop/payment/pinGate";
import { askForPosPin } from "../../shop/payment/posPin";
import { addSplit, clampSplits, type SplitTender } from "../../shop/payment/splitTenders";
import { describePaid } from "../../shop/sales/backendMethod";
import type { SalePaymentEntry } from "../../shop/sales/saleInput";
import type { AppliedVoucher } from "../../shop/vouchers/appliedVoucher";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { useKeptOrder } from "./useKeptOrder";
import { usePaymentCommit } from "./usePaymentCommit";
import { type PinPrompt, usePinPrompt } from "./usePinPrompt";

/** The tender that closes the bill: it pays all that is still to come. */
type ClosingTender = Omit<SalePaymentEntry, "amount"> & {
  /** What is handed over with it; just what it pays, unless it is cash. */
  handed?: number;
  approvedBy?: string;
};

/** What a payment on its way waits for. */
type PayWait = "photo" | "settings" | "balance" | "storing";

export type Pay = {
  bill: PayBill;
  state: PayState;
  amounts: PayAmounts;
  takesTips: boolean;
  /** A payment is on its way: no other may begin. */
  isBusy: boolean;
  waitsFor: PayWait;
  /** The last contact with the backend is too long ago. */
  isBlocked: boolean;
  setTip: (tip: Pick<PayState, "tipChoice" | "tipText">) => void;
  setVoucher: (voucher: AppliedVoucher | null) => void;
  addTender: (tender: Parameters<typeof addSplit>[1]) => void;
  removeTender: (id: string) => void;
  close: (tender: ClosingTender) => Promise<void>;
  /** For what has to be done before a bill can be closed; `book` closes it then. */
  begin: (waitsFor: PayWait, work: () => Promise<unknown>) => Promise<void>;
  book: (tender: ClosingTender) => Promise<void>;
  /**
   * For answers that take a while. Gives the way to ask whether they still count: they don't once the screen
   * has gone, or another payment has begun.
   */
  watch: () => () => boolean;
  /** Puts the order among the saved ones, with all that was taken for it. Rejects when nothing was stored. */
  keepOrder: () => Promise<{ salesNum: string; clientId: string }>;
  /** The guests have got back what was taken. */
  forget: () => Promise<void>;
  pinPrompt: PinPrompt;
};

type Proof = { isRequired: boolean; photo: string; uploadProof: () => Promise<string> };

/** What is collected for a bill, and the way from the last tap to a booked sale. */
export function usePay(opened: OpenedBill, proof: Proof, isBlocked: boolean): Pay {
  const { t } = useLang();
  const [isBusy, run] = useBusy();
  const [waitsFor, setWaitsFor] = useState<PayWait>("storing");
  const commit = usePaymentCommit();
  const pinPrompt = usePinPrompt();
  const [takesTips, setTakesTips] = useState(getCachedTipEnabled);
  useEffect(() => subscribeTipFlag(setTakesTips), []);
  useEffect(() => void askForPosPin(), []);
  const [state, setState] = useState<PayState>(() => {
    const { collected } = opened;
    if (collected) {
      // The order may have got a voucher of its own since, and a bill has one.
      const voucher = opened.voucher?.code || opened.isShare ? null : collected.voucher;
      const { due } = payAmounts(opened, { ...collected, voucher }, takesTips);
      return { ...collected, voucher, tenders: clampSplits(collected.tenders, due) };
    }
    return newState(opened);
  });
  const { salesNum, readSalesNum, getClientId, keepOrder, forget } = useKeptOrder(opened, state);
  const bill = { ...opened, salesNum };
  const amounts = payAmounts(bill, state, takesTips);

  const steps = useRef(0);
  const goOn = useCallback(() => {
    steps.current += 1;
  }, []);
  useFocusEffect(useCallback(() => goOn, [goOn]));
  const watch = () => {
    const step = steps.current;
    return () => step === steps.current;
  };

  /** Whatever makes the bill smaller cuts what was taken last, but for cash. */
  const change = (next: Partial<PayState>) => {
    const changed = { ...state, ...next };
    const { due } = payAmounts(bill, changed, takesTips);
    const limit = next.voucher ? Math.max(0, bill.total - next.voucher.amount) : due;
    setState({ ...changed, tenders: clampSplits(changed.tenders, limit) });
  };
  const setTenders = (make: (tenders: readonly SplitTender[]) => readonly SplitTender[]) =>
    setState((now) => ({ ...now, tenders: make(now.tenders) }));

  const collect = async (tender: ClosingTender): Promise<Payment> => {
    const { handed = amounts.remaining, approvedBy, ...last } = tender;
    const cash = amounts.collected + amounts.change + handed;
    const earlier = amounts.parts.map(({ id, label, ...entry }) => entry);
    // Where all of it has been taken already, what was taken last closes the bill.
    const taken = amounts.remaining === 0 ? earlier.at(-1) : undefined;
    const closing = taken ?? last;
    const toPay = taken ? [] : [{ ...last, amount: amounts.remaining }];
    return {
      bill: { ...bill, salesNum: await readSalesNum() },
      payments: amounts.isCovered ? [] : [...earlier, ...toPay],
      method: closing.method,
      grandTotal: amounts.due,
      clientId: await getClientId(),
      cash,
      change: cash - amounts.due,
      ...(closing.approvalCode && { approvalCode: closing.approvalCode }),
      ...(approvedBy && { approvedBy }),
      guests: withMember(bill.guests, [...state.tenders, closing]),
      delivery: amounts.delivery,
      discount: amounts.discount,
      voucherCode: amounts.voucherCode,
      tip: amounts.tip,
    };
  };

  const hold = () => appAlert(t("pay_hold_unpaid_title"), t("pay_hold_unpaid"));

  const begin: Pay["begin"] = (first, work) =>
    run(() => {
      goOn();
      setWaitsFor(first);
      return work();
    });

  const book: Pay["book"] = async (tender) => {
    try {
      const payment = await collect(tender);
      if (describePaid(payment.method, payment.payments) === null && !amounts.isCovered) {
        await commit(payment);
        return;
      }
      // There is nothing to photograph where nothing was paid.
      if (proof.isRequired && !amounts.isCovered) {
        setWaitsFor("photo");
        payment.proofUrl = await proof.uploadProof();
        if (!payment.proofUrl) {
          const why = proof.photo ? "pay_proof_upload_fail" : "pay_proof_required";
          return appAlert(t("pay_proof_required"), t(why));
        }
      }
      setWaitsFor("settings");
      const decision = await decideOnPin(payment.bill.salesNum);
      if (decision === "hold") return hold();
      if (decision === "ask") {
        const verdict = await pinPrompt.judge(payment);
        if (verdict === "offline") hold();
        if (!verdict || verdict === "offline") return;
        payment.isSettled = verdict.isSettled;
      }
      setWaitsFor("storing");
      await commit(payment);
    } catch {
      hold();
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
      // Whoever comes back to this payment must not count it once more.
      setState(newState(opened));
      return forget();
    },
    pinPrompt,
    close: (tender) => begin("storing", () => book(tender)),
    setTip: change,
    // Taking one off gives no money back to what was cut.
    setVoucher: (voucher) =>
      voucher ? change({ voucher, voucherFor: bill.total }) : setState({ ...state, voucher }),
    addTender: (tender) => setTenders((tenders) => addSplit(tenders, tender)),
    removeTender: (id) => setTenders((tenders) => tenders.filter((each) => each.id !== id)),
  };
}

const newState = ({ tip }: PayBill): PayState => ({
  voucher: null,
  tipChoice: tip > 0 ? "custom" : "none",
  tipText: tip > 0 ? String(tip) : "",
  tenders: [],
});

import { type ReactNode, useCallback, useState } from "react";
import { appAlert } from "../../base/alerts";
import { noteFailure } from "../../base/failures";
import { tr } from "../../base/i18n/lookup";
import { type Bill, withLines } from "../../shop/orders/bill";
import { takePieces } from "../../shop/orders/cartPieces";
import { type CartLines, findLine, voidLine } from "../../shop/orders/lines";
import { forgetCollected, loadCollected, tellCashBack } from "../../shop/payment/collected";
import { findOpenSale } from "../../shop/sales/storedSales";
import { findSoldPieces, keepSoldPrices, type SoldPieces } from "../../shop/voids/soldPieces";
import { persistVoid } from "../../shop/voids/voidSale";
import { sumOfBack } from "../../shop/voids/waysBack";
import { rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { SupervisorApprovalDialog } from "../approval/SupervisorApprovalDialog";
import { CANCEL_ACCESS_KEY } from "../history/useCancelOrder";
import { waysBackText } from "../history/WaysBackRows";
import { useOpenSale } from "./useOpenSale";
import { useVoidApproval } from "./useVoidApproval";

type Change = (lines: CartLines) => CartLines;

type Request = SoldPieces & { salesNum: string };

/** With its last dish an order that was being paid is over, and whatever was taken for the next payment goes back. */
async function tellCashOfEnded(salesNum: string): Promise<string> {
  if (await findOpenSale(salesNum)) return "";
  const collected = await loadCollected(salesNum);
  await forgetCollected(salesNum);
  return tellCashBack(collected);
}

export type TakeOff = {
  /** Takes pieces off the lines. */
  takeOff: (make: Change) => void;
  /** Voids a line, or brings it back. */
  requestVoid: (key: string, wantVoid: boolean) => void;
  dialog: ReactNode;
};

/**
 * How dishes leave an order. What guests have begun to pay leaves in its sale, at once and with a supervisor's consent,
 * who reads what goes back: so an order and its sale never differ but by dishes that are new. Those leave freely.
 */
export function useTakeOff(
  salesNum: string,
  get: () => Bill,
  change: (make: (bill: Bill) => Bill) => void,
): TakeOff {
  const { t } = useLang();
  const { sale, isKnown } = useOpenSale(salesNum);
  // No tap on another order waits for the database.
  const isFree = salesNum === "" || (isKnown && !sale);
  const [request, setRequest] = useState<Request | null>(null);

  const apply = useCallback(
    (make: Change) => change((bill) => withLines(bill, make(bill.lines))),
    [change],
  );
  const approval = useVoidApproval();

  /** `freely`: for what nobody has paid for. It gets what was sold. */
  const begin = useCallback(
    async (make: Change, freely: (sold?: CartLines) => void) => {
      const { lines, isLocked } = get();
      if (isFree || isLocked) return freely();
      try {
        const [sold, sale] = await Promise.all([
          findSoldPieces(salesNum, lines, make(lines)),
          findOpenSale(salesNum),
        ]);
        // An earlier tap may have taken off meanwhile what this one was about.
        if (get().lines !== lines) return begin(make, freely);
        if (sold) setRequest({ ...sold, salesNum });
        else freely(sale?.sold?.lines);
      } catch {
        appAlert(tr("shift_db_error"));
      }
    },
    [get, salesNum, isFree],
  );

  const voidSold = async (sold: Request, reason: string, approver: string) => {
    setRequest(null);
    const { salesNum, pieces, added, back } = sold;
    // Before: else it would be what the guests go on with once the sale has ended.
    apply((lines) => takePieces(lines, added).left);
    const { ok } = await persistVoid(salesNum, pieces, reason, approver || undefined);
    if (!ok) return appAlert(tr("shift_db_error"));
    // The order has followed its sale, and a screen above the cashier shows it as it is now.
    change((bill) => bill);
    const cash = await tellCashOfEnded(salesNum).catch(noteFailure("tell of kept cash", ""));
    const words = [sumOfBack(back) > 0 && waysBackText(back, tr), cash];
    const text = words.filter(Boolean).join("\n");
    if (text) appAlert(tr("voidItem"), text);
  };

  const { requestVoid } = approval;
  return {
    takeOff: useCallback(
      (make) => {
        void begin(make, (sold = []) => apply((lines) => keepSoldPrices(lines, make(lines), sold)));
      },
      [begin, apply],
    ),
    requestVoid: useCallback(
      (key, wantVoid) => {
        const make: Change = (lines) => voidLine(lines, key, wantVoid);
        const ask = () => requestVoid(findLine(get().lines, key)?.id ?? "", () => apply(make));
        if (wantVoid) void begin(make, ask);
        else ask();
      },
      [get, begin, apply, requestVoid],
    ),
    dialog: (
      <>
        {approval.dialog}
        <SupervisorApprovalDialog
          visible={request !== null}
          action="cancel"
          refId={request?.salesNum}
          lockRefId
          sub={
            request
              ? `${t("cx_voided")}: ${rp(request.voided)}\n${waysBackText(request.back, t)}\n${t("xp_auth_sub")}`
              : undefined
          }
          fallbackAccessKey={CANCEL_ACCESS_KEY}
          onApproved={({ supervisorUserId }, _pin, reason) => {
            if (request) void voidSold(request, reason, supervisorUserId);
          }}
          onCancel={() => setRequest(null)}
        />
      </>
    ),
  };
}

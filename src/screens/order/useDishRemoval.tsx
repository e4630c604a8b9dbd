import { type ReactNode, useCallback, useState } from "react";
import { appAlert } from "../../base/alerts";
import { logAndReturn } from "../../base/failures";
import { tr } from "../../base/i18n/lookup";
import { type Bill, withLines } from "../../shop/orders/bill";
import { takePieces } from "../../shop/orders/cartPieces";
import { type CartLines, findLine, setLineVoided } from "../../shop/orders/lines";
import { cashToReturnText, deleteCollected, loadCollected } from "../../shop/payment/collected";
import { findOpenSale } from "../../shop/sales/storedSales";
import { sumOfRefunds } from "../../shop/voids/refunds";
import {
  findRemovedSoldLines,
  keepSoldPrices,
  type RemovedSoldLines,
} from "../../shop/voids/removedSoldLines";
import { persistVoid } from "../../shop/voids/voidSale";
import { rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { SupervisorApprovalDialog } from "../approval/SupervisorApprovalDialog";
import { refundText } from "../history/RefundRows";
import { CANCEL_ACCESS_KEY } from "../history/useDishVoid";
import { isStoredRefund } from "../history/usePullBeforeRefund";
import { useOpenSale } from "./useOpenSale";
import { useVoidApproval } from "./useVoidApproval";

type ChangeLines = (lines: CartLines) => CartLines;

type VoidRequest = RemovedSoldLines & {
  salesNum: string;
  /** Asks for the approval again, with the refund as it is by then. */
  repeat: () => void;
};

/**
 * Call it after dishes were voided. If that has ended the sale, deletes the record of what was
 * already taken for its next payment. Returns a message with the cash to give back, or "" if there
 * is none.
 */
async function deleteCashOfEndedSale(salesNum: string): Promise<string> {
  if (await findOpenSale(salesNum)) return "";
  const collected = await loadCollected(salesNum);
  await deleteCollected(salesNum);
  return cashToReturnText(collected);
}

export type DishRemoval = {
  /** Removes dishes from the order. `make` returns the new lines. */
  takeOff: (make: ChangeLines) => void;
  /** Voids the line with this key, or restores it. */
  requestVoid: (key: string, wantVoid: boolean) => void;
  dialog: ReactNode;
};

/**
 * Removes or voids dishes of an order. If the dishes are in the order's stored sale, a supervisor
 * must approve, and sees the refund. They are then voided in the sale, too. Other dishes can be
 * removed without approval. To void them, or to restore a voided dish, the signed-in user needs the
 * right or an approval.
 */
export function useDishRemoval(
  salesNum: string,
  get: () => Bill,
  change: (make: (bill: Bill) => Bill) => void,
): DishRemoval {
  const { t } = useLang();
  const { sale, isKnown } = useOpenSale(salesNum);
  // Without a stored sale, the lines change immediately, and the database isn't read first.
  const isUnsold = salesNum === "" || (isKnown && !sale);
  const [request, setRequest] = useState<VoidRequest | null>(null);

  const apply = useCallback(
    (make: ChangeLines) => change((bill) => withLines(bill, make(bill.lines))),
    [change],
  );
  const approval = useVoidApproval();

  /**
   * If the change removes dishes of the stored sale, asks a supervisor to approve their void.
   * Otherwise calls `onUnsold`, with the lines that were on the order at its first payment, if
   * there was one.
   */
  const requestRemoval = useCallback(
    async (make: ChangeLines, onUnsold: (sold?: CartLines) => void) => {
      const { lines, isLocked } = get();
      if (isUnsold || isLocked) return onUnsold();
      try {
        const [sold, sale] = await Promise.all([
          findRemovedSoldLines(salesNum, lines, make(lines)),
          findOpenSale(salesNum),
        ]);
        // An earlier tap may have changed the lines meanwhile. Then the change is applied to the
        // new lines.
        if (get().lines !== lines) return requestRemoval(make, onUnsold);
        const repeat = () => void requestRemoval(make, onUnsold);
        if (sold) setRequest({ ...sold, salesNum, repeat });
        else onUnsold(sale?.sold?.lines);
      } catch {
        appAlert(tr("shift_db_error"));
      }
    },
    [get, salesNum, isUnsold],
  );

  const voidSold = async (sold: VoidRequest, reason: string, approver: string) => {
    setRequest(null);
    const { salesNum, pieces, added, back } = sold;
    // The change may also remove dishes that aren't in the sale. These are removed first.
    // Otherwise, if the void ends the sale, they would become part of the guests' next order.
    apply((lines) => takePieces(lines, added).left);
    const { ok } = await persistVoid(salesNum, pieces, reason, approver || undefined);
    if (!ok) return appAlert(tr("shift_db_error"));
    // The void has changed the open bill. This takes the changed bill over to the current screen.
    change((bill) => bill);
    const cash = await deleteCashOfEndedSale(salesNum).catch(
      logAndReturn("read the cash that was taken for an ended sale", ""),
    );
    const messages = [sumOfRefunds(back) > 0 && refundText(back, tr), cash];
    const text = messages.filter(Boolean).join("\n");
    if (text) appAlert(tr("voidItem"), text);
  };

  const { requestVoid } = approval;
  return {
    takeOff: useCallback(
      (make) => {
        void requestRemoval(make, (sold = []) =>
          apply((lines) => keepSoldPrices(lines, make(lines), sold)),
        );
      },
      [requestRemoval, apply],
    ),
    requestVoid: useCallback(
      (key, wantVoid) => {
        const make: ChangeLines = (lines) => setLineVoided(lines, key, wantVoid);
        const applyWithApproval = () =>
          requestVoid(findLine(get().lines, key)?.id ?? "", () => apply(make));
        if (wantVoid) void requestRemoval(make, applyWithApproval);
        else applyWithApproval();
      },
      [get, requestRemoval, apply, requestVoid],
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
              ? `${t("cx_voided")}: ${rp(request.voided)}\n${refundText(request.back, t)}\n${t("xp_auth_sub")}`
              : undefined
          }
          fallbackAccessKey={CANCEL_ACCESS_KEY}
          isUnchanged={async () => {
            if (!request) return true;
            const { back, salesNum, pieces, repeat } = request;
            const isSame = await isStoredRefund(back, { salesNum }, pieces);
            // Waits until this dialog has closed.
            if (!isSame) setTimeout(repeat);
            return isSame;
          }}
          onApproved={({ supervisorUserId }, _pin, reason) => {
            if (request) void voidSold(request, reason, supervisorUserId);
          }}
          onCancel={() => setRequest(null)}
        />
      </>
    ),
  };
}

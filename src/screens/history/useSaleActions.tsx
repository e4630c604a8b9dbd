import { type ReactNode, useState } from "react";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { type HistoryTxn, storedTimeOf } from "../../shop/history/historyTxn";
import { reprintParams } from "../../shop/history/reprint";
import type { ReceiptParams } from "../../shop/orders/params";
import { isVoidQueued, retryVoid } from "../../shop/voids/queuedVoids";
import { useBusy } from "../../ui/useBusy";
import { openRoute } from "../navigation";
import { ChangePaymentDialog } from "./ChangePaymentDialog";
import { EmailReceiptDialog } from "./EmailReceiptDialog";
import type { SaleActionsProps } from "./SaleFoot";
import { useManagerPin } from "./useManagerPin";
import { VoidDialog } from "./VoidDialog";

type OpenedDialog = {
  kind: "void" | "payment" | "mail";
  /**
   * The sale as it was when its button was pressed. The list may change while the dialog is open.
   */
  sale: HistoryTxn;
};

/** Returns the functions for a sale's buttons, and the dialogs that they open. */
export function useSaleActions(readAgain: () => void): {
  actionsFor: (sale: HistoryTxn) => SaleActionsProps & { hasBeenRefused: boolean };
  dialogs: ReactNode;
} {
  const [openedDialog, setOpened] = useState<OpenedDialog | null>(null);
  const [isBusy, run] = useBusy();
  const [refusedId, setRefusedId] = useState("");
  const { promptFor, dialog: pinDialog } = useManagerPin();
  const close = () => setOpened(null);

  const resendVoid = (sale: HistoryTxn) =>
    run(async () => {
      setRefusedId("");
      const isAccepted = await retryVoid(sale.no, promptFor(sale), sale.orderId);
      if (!isAccepted) setRefusedId(sale.id);
      readAgain();
    });

  const actionsFor = (sale: HistoryTxn) => {
    const { id, no, orderId, table = "-", cashier, total, status } = sale;
    const openDialog = (kind: OpenedDialog["kind"]) => () => setOpened({ kind, sale });
    return {
      sale,
      isBusy,
      isUntold: status === "Void" && isVoidQueued(no, orderId),
      hasBeenRefused: id === refusedId,
      onReprint: () => run(async () => openRoute("Receipt", await reprintParams(sale))),
      onMail: openDialog("mail"),
      onChangePayment: openDialog("payment"),
      onVoid: openDialog("void"),
      onVoidDishes: () => {
        // If several orders have this number, the next screen would list the dishes of another one.
        const salesNum = orderId ? "" : no;
        const time = withoutEmptyFields({ soldAt: storedTimeOf(sale) });
        openRoute("Cancel", { orderId: salesNum, table, cashier, total, ...time });
      },
      onTellAgain: () => resendVoid(sale),
    };
  };

  const renderDialog = ({ kind, sale }: OpenedDialog) => {
    if (kind === "mail") return <EmailReceiptDialog sale={sale} onClose={close} />;
    const closeAndRefresh = () => {
      close();
      readAgain();
    };
    if (kind === "payment") {
      return <ChangePaymentDialog sale={sale} onChanged={closeAndRefresh} onClose={close} />;
    }
    const onVoided = (receiptParams: ReceiptParams | null) => {
      closeAndRefresh();
      if (receiptParams) openRoute("Receipt", receiptParams);
    };
    // The dialog may have found out that another till has voided the sale.
    return (
      <VoidDialog
        sale={sale}
        promptPin={promptFor(sale)}
        onVoided={onVoided}
        onClose={closeAndRefresh}
      />
    );
  };

  return {
    actionsFor,
    dialogs: (
      <>
        {openedDialog ? renderDialog(openedDialog) : null}
        {pinDialog}
      </>
    ),
  };
}

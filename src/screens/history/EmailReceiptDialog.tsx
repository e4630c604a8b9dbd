/*
 * Keeps the typed draft here and leaves the display to EmailDialog, which gets back a text key for
 * the outcome from `send`.
 */
import { useState } from "react";
import { isValidEmail } from "../../base/emailAddress";
import type { HistoryTxn } from "../../shop/history/historyTxn";
import { recordReceiptEmail } from "../../shop/sales/receiptRequest";
import { EmailDialog, type EmailDraft } from "../printing/EmailDialog";

/** Asks for an email address and queues the receipt. It is sent with the next push. */
export function EmailReceiptDialog({ sale, onClose }: { sale: HistoryTxn; onClose: () => void }) {
  const [draft, setDraft] = useState<EmailDraft>({ address: "", message: null });
  // An invalid address returns before anything is recorded, so nothing is queued for it. The
  // returned key tells the dialog which message fits.
  const send = (address: string) => {
    if (!isValidEmail(address)) return "hist_mail_bad";
    recordReceiptEmail(address, sale.no, sale.total, sale.payment, sale.orderId);
    return "hist_mail_queued";
  };
  return (
    <EmailDialog sale={sale} draft={draft} onChange={setDraft} onSend={send} onClose={onClose} />
  );
}

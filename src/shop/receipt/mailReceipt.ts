import { isValidEmail } from "../../base/emailAddress";
import type { TextKey } from "../../base/i18n/lookup";
import { recordReceiptEmail } from "../sales/receiptRequest";
import { getServerOrderIdForSale, serverIdForTxnKey } from "../sales/serverOrderId";
import { isInvoiceEmailEnabled, sendPosReceiptEmail } from "./receiptEmail";

type MailedSale = {
  clientId?: string;
  no: string;
  orderId?: number;
  total: number;
  method: string;
};

/**
 * Has the backend send a receipt by e-mail, or queues it if that isn't possible now. Does neither
 * if the address is invalid. Returns the key of the message for the user.
 */
export async function mailReceipt(
  address: string,
  { clientId, no, orderId, total, method }: MailedSale,
): Promise<TextKey> {
  if (!isValidEmail(address)) return "hist_mail_bad";
  const queue = (message: TextKey) => {
    recordReceiptEmail(address, no, total, method, orderId);
    return message;
  };
  const serverId =
    orderId ?? serverIdForTxnKey(clientId?.trim() || no) ?? (await getServerOrderIdForSale(no));
  if ((await isInvoiceEmailEnabled()) === false) return queue("hist_mail_off");
  const sent = serverId ? await sendPosReceiptEmail(serverId, address) : null;
  if (sent?.ok) return "hist_mail_sent";
  return queue(sent?.reason === "rejected" ? "hist_mail_off" : "hist_mail_queued");
}

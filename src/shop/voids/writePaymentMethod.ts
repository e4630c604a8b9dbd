/**
 * Corrects the payment method of a stored sale. The correction may come from this device or from
 * the backend.
 */

import type { Statements } from "../../base/db/database";
import { mapPayMethodToBe } from "../sales/backendMethod";
import { normalizeMethod } from "../sales/saleNames";
import type { SaleToVoid } from "./voidPlan";

/**
 * The payment methods that staff can choose when they correct a sale. The dialog shows them
 * untranslated.
 */
export const METHODS_FOR_CORRECTION: readonly string[] = [
  "Tunai",
  "QRIS",
  "EDC",
  "Debit",
  "Kredit",
  "Transfer",
];

/**
 * The kind of a payment method: the backend's name for it. All cards have the same one. A method
 * that the backend doesn't have, such as a bank transfer, keeps its own name.
 */
export const paymentKindOf = (method: string) =>
  mapPayMethodToBe(method) ?? normalizeMethod(method.trim());

/**
 * Whether all payments are of one kind, such as two cards. Otherwise their methods can't be
 * corrected.
 */
export function haveSameKind(methods: readonly string[]): boolean {
  const kinds = new Set(methods.filter(Boolean).map(paymentKindOf));
  return kinds.size <= 1 && !kinds.has("SPLIT");
}

export const listPaymentMethods = ({ tenders }: Pick<SaleToVoid, "tenders">) =>
  tenders.filter(({ amount }) => amount > 0).map(({ method }) => method);

type Correction = {
  method: string;
  /**
   * The payment method that the backend has for this sale. If the field is missing, the stored
   * value stays. If no value is stored yet, the method with which the sale was paid is stored.
   */
  methodThere?: string;
  syncDate: string | null;
};

export async function writePaymentMethod(
  sale: SaleToVoid,
  { method, methodThere = "", syncDate }: Correction,
  tx: Statements,
): Promise<void> {
  const paid = listPaymentMethods(sale);
  if (haveSameKind(paid)) {
    // Stores the former method with the refunds, because that money was given back by the former
    // method.
    await tx.run(
      `UPDATE tr_salespayment SET paymentType = COALESCE(paymentType, ?)
       WHERE salesNum = ? AND paymentMethod = 'Refund'`,
      [paid[0] ?? null, sale.salesNum],
    );
    await tx.run(
      `UPDATE tr_salespayment SET paymentMethod = ?, syncDate = ?
       WHERE salesNum = ? AND COALESCE(paymentMethod, '') <> 'Refund'`,
      [method, syncDate, sale.salesNum],
    );
  }
  await tx.run(
    `UPDATE tr_saleshead SET paymentMethod = ?, methodThere = COALESCE(NULLIF(?, ''), methodThere, ?)
     WHERE salesNum = ?`,
    [method, methodThere, paid[0] ?? null, sale.salesNum],
  );
}

/** How a sale was paid after all, whichever till has corrected it. */

import type { Statements } from "../../base/db/database";
import { mapPayMethodToBe } from "../sales/backendMethod";
import { normalizeMethod } from "../sales/saleNames";
import type { SaleToVoid } from "./voidPlan";

/** What it may be corrected to, in these words in both languages. */
export const PAY_CORRECTIONS: readonly string[] = [
  "Tunai",
  "QRIS",
  "EDC",
  "Debit",
  "Kredit",
  "Transfer",
];

/** The merchant has one name for all cards, and none for a transfer, which keeps its own. */
export const payKind = (method: string) =>
  mapPayMethodToBe(method) ?? normalizeMethod(method.trim());

/** Payments of one kind are corrected together. Of several kinds, each keeps its own. */
export function isOneKind(methods: readonly string[]): boolean {
  const kinds = new Set(methods.filter(Boolean).map(payKind));
  return kinds.size <= 1 && !kinds.has("SPLIT");
}

export const methodsPaid = ({ tenders }: Pick<SaleToVoid, "tenders">) =>
  tenders.filter(({ amount }) => amount > 0).map(({ method }) => method);

type Correction = {
  method: string;
  /** Only when the merchant has said it: else his last word stays, at first that with which it was sold. */
  methodThere?: string;
  syncDate: string | null;
};

export async function payOtherwise(
  sale: SaleToVoid,
  { method, methodThere = "", syncDate }: Correction,
  tx: Statements,
): Promise<void> {
  const paid = methodsPaid(sale);
  if (isOneKind(paid)) {
    // What has gone back stays as it went.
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

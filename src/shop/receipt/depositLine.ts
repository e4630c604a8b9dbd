import { tr } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import { maskMemberName } from "../members/memberIdentity";
import { findDepositPayers } from "../sales/deposits";

/**
 * The members whose deposits have paid for a sale, with their balances right after that payment.
 * Empty if this device has booked no deposit payment for the sale.
 */
export async function readDepositLine(salesNum: string): Promise<string> {
  const payers = await findDepositPayers(salesNum).catch(() => []);
  return payers
    .map(({ name, balance }) =>
      [maskMemberName(name), `${tr("mem_balance")} ${rp(balance)}`].filter(Boolean).join(" · "),
    )
    .join(", ");
}

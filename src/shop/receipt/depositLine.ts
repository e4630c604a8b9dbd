import { tr } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import { maskMemberName } from "../members/memberIdentity";
import { findDepositPayers } from "../sales/deposits";

/** Whose deposit has paid for a sale, and what is left of it; empty for all other sales. */
export async function readDepositLine(salesNum: string): Promise<string> {
  const payers = await findDepositPayers(salesNum).catch(() => []);
  return payers
    .map(({ name, balance }) =>
      [maskMemberName(name), `${tr("mem_balance")} ${rp(balance)}`].filter(Boolean).join(" · "),
    )
    .join(", ");
}

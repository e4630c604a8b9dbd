import type { PettyCashEntry } from "../../shop/expenses/expenseEntries";
import { rp } from "../../ui/theme";

/** The amount with its currency and "+" for cash put in or "-" for cash taken out. */
export const signedAmount = ({ arus, jumlah }: Pick<PettyCashEntry, "arus" | "jumlah">) =>
  `${arus === "Masuk" ? "+" : "-"}${rp(jumlah)}`;

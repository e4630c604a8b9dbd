import type { CashDirection } from "../../shop/expenses/expenseEntries";
import { Minus, Plus } from "../../ui/icons";
import { StateTag } from "../../ui/StateTag";
import { useLang } from "../../ui/useLang";

/** A label that says whether petty cash was taken out or put in. */
export function DirectionTag({ arus }: { arus: CashDirection }) {
  const { t } = useLang();
  return arus === "Masuk" ? (
    <StateTag tone="ok" icon={Plus} text={t("petty.in")} />
  ) : (
    <StateTag tone="no" icon={Minus} text={t("petty.out")} />
  );
}

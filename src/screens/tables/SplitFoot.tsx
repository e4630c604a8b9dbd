import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { NoticeBand } from "../../ui/NoticeBand";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { SPLIT_METHOD_TEXTS } from "./SplitBillCard";
import type { SplitBill } from "./useSplitBill";

/**
 * The foot of the split screen, with a button for the next guest's payment and one back to the
 * cashier screen. If all bills are paid, or `block` says that none can be paid, it shows that
 * instead of the first button.
 */
export function SplitFoot(bills: SplitBill) {
  const { t } = useLang();
  const { split, amounts, next, block, order, dueOf, pay } = bills;
  const method = split.methods[next];
  const openCashier = () => openRoute("Cashier");
  if (!method || block || order.lines.length === 0) {
    return (
      <>
        {order.lines.length === 0 ? null : <Notice {...bills} />}
        <Foot>
          <AppButton size="xl" title={t("sp_back")} onPress={openCashier} />
        </Foot>
      </>
    );
  }
  const due = dueOf(next);
  return (
    <Foot
      label={fillPlaceholders(t("sp_name"), { n: next + 1 })}
      amount={due || (amounts[next] ?? 0)}
    >
      <View style={styles.buttons}>
        <AppButton
          variant="onNavy"
          size="sm"
          fullWidth={false}
          title={t("sp_back")}
          onPress={openCashier}
          style={styles.back}
        />
        <AppButton
          isOnNavy
          size="xl"
          fullWidth={false}
          disabled={due === 0}
          title={`${fillPlaceholders(t("sp_pay"), { m: t(SPLIT_METHOD_TEXTS[method]) })} ›`}
          onPress={() => pay(next)}
          style={styles.pay}
        />
      </View>
    </Foot>
  );
}

function Notice({ block }: SplitBill) {
  const { t } = useLang();
  if (block === "changed") {
    return <NoticeBand isFlat text={`${t("pay_changed")}. ${t("pay_changed_sub")}`} />;
  }
  if (block === "no-number") return <NoticeBand isFlat text={t("sp_group_wait")} />;
  if (block === "unreadable") return <NoticeBand isFlat tone="red" text={t("shift_db_error")} />;
  return <NoticeBand isFlat tone="green" text={t("sp_allpaid")} />;
}

const styles = StyleSheet.create({
  buttons: { flexDirection: "row", gap: 8 },
  back: { width: 88, height: 64, paddingHorizontal: 4, borderRadius: 14 },
  pay: { flex: 1 },
});

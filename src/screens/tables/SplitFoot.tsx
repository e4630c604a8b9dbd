import { StyleSheet, View } from "react-native";
import { fill } from "../../base/i18n/fill";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { METHOD_NAMES } from "./SplitBillCard";
import type { SplitBill } from "./useSplitBill";

/** The next guest's bill. Where none can be paid, the way out takes its place. */
export function SplitFoot({ split, amounts, next, block, order, dueOf, pay }: SplitBill) {
  const { t } = useLang();
  const method = split.methods[next];
  const goBack = () => openRoute("Cashier");
  if (!method || block || order.lines.length === 0) {
    return (
      <Foot>
        <AppButton size="xl" title={t("sp_back")} onPress={goBack} />
      </Foot>
    );
  }
  const due = dueOf(next);
  return (
    <Foot label={fill(t("sp_name"), { n: next + 1 })} amount={due || (amounts[next] ?? 0)}>
      <View style={styles.buttons}>
        <AppButton
          variant="onNavy"
          size="sm"
          fullWidth={false}
          title={t("sp_back")}
          onPress={goBack}
          style={styles.back}
        />
        <AppButton
          isOnNavy
          size="xl"
          fullWidth={false}
          disabled={due === 0}
          title={`${fill(t("sp_pay"), { m: t(METHOD_NAMES[method]) })} ›`}
          onPress={() => pay(next)}
          style={styles.pay}
        />
      </View>
    </Foot>
  );
}

const styles = StyleSheet.create({
  buttons: { flexDirection: "row", gap: 8 },
  back: { width: 88, height: 64, paddingHorizontal: 4, borderRadius: 14 },
  pay: { flex: 1 },
});

import { StyleSheet, View } from "react-native";
import { rp } from "../../base/money/format";
import { paymentPartLabel, sumOfRefunds } from "../../shop/voids/refunds";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { Printer } from "../../ui/icons";
import { useLang } from "../../ui/useLang";
import { goBack } from "../navigation";
import type { DishVoidState } from "./useDishVoid";

type VoidDishesFootProps = { order: DishVoidState; canVoid: boolean; onPrint: () => void };

/**
 * Shows the refund and the button that voids the chosen dishes. After the void, its receipt can be
 * printed here.
 */
export function VoidDishesFoot({ order, canVoid, onPrint }: VoidDishesFootProps) {
  const { t } = useLang();
  const { last, figures, isBusy, ask } = order;
  // The refund for each payment method. The cashier must know how much of it is cash.
  const note = figures.back
    .map((refund) => `${paymentPartLabel(refund, t)} ${rp(refund.amount)}`)
    .join(" · ");
  const buttonStyle = last ? styles.low : styles.high;
  return (
    <Foot label={t("cx_back")} amount={sumOfRefunds(figures.back)} note={note}>
      <View style={styles.row}>
        <AppButton
          variant="onNavy"
          fullWidth={false}
          title={t("c_back")}
          onPress={goBack}
          style={[buttonStyle, last ? styles.half : styles.back]}
        />
        <AppButton
          isOnNavy
          variant="end"
          size={last ? "lg" : "xl"}
          fullWidth={false}
          disabled={!canVoid || isBusy}
          title={`${t("cx_yes_void")} ›`}
          onPress={ask}
          style={[buttonStyle, styles.half]}
        />
      </View>
      {last ? (
        <AppButton isOnNavy size="xl" icon={Printer} title={t("cx_void_print")} onPress={onPrint} />
      ) : null}
    </Foot>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: 8 },
  low: { height: 48, borderRadius: 14 },
  high: { height: 64, borderRadius: 14 },
  back: { width: 88 },
  half: { flex: 1 },
});

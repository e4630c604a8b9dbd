import { StyleSheet, View } from "react-native";
import type { HistoryTxn } from "../../shop/history/historyTxn";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { Printer, RotateCcw } from "../../ui/icons";
import { colors } from "../../ui/theme";
import { useIsSettled } from "../../ui/useIsSettled";
import { useLang } from "../../ui/useLang";

export type SaleActionsProps = {
  sale: HistoryTxn;
  /** Whether the sale is void on this device, but the backend hasn't accepted the void yet. */
  isUntold: boolean;
  isBusy: boolean;
  onReprint: () => void;
  onMail: () => void;
  onChangePayment: () => void;
  onVoid: () => void;
  onVoidDishes: () => void;
  onTellAgain: () => void;
  /** Closes the sale's sheet. Only set on narrow screens. */
  onClose?: () => void;
};

/**
 * The buttons that void a sale or some of its dishes. They are apart from the sale's other buttons,
 * so that they aren't pressed by mistake.
 */
export function VoidButtons({ sale, onVoid, onVoidDishes }: SaleActionsProps) {
  const { t } = useLang();
  const isSettled = useIsSettled(sale.id);
  const isPaid = sale.status === "Selesai";
  const dangerButton = { variant: "danger", fullWidth: false, style: styles.void } as const;
  if (!isPaid && !sale.owed) return null;
  return (
    <View pointerEvents={isSettled ? "auto" : "none"} style={styles.voids}>
      <AppButton {...dangerButton} title={t("hist_void")} onPress={onVoid} />
      {isPaid ? (
        <AppButton {...dangerButton} title={`${t("hist_void_item")} ›`} onPress={onVoidDishes} />
      ) : null}
    </View>
  );
}

/**
 * The sale's total and the buttons for printing, emailing and changing the payment. If the backend
 * hasn't accepted a void, a button sends it again.
 */
export function SaleFoot(props: SaleActionsProps) {
  const { sale, isUntold, isBusy, onClose } = props;
  const { t } = useLang();
  // Ignores taps for a moment after another sale is shown: they were meant for the previous one.
  const isSettled = useIsSettled(sale.id);
  const isPaid = sale.status === "Selesai";
  const lowButton = { variant: "onNavy", fullWidth: false, style: styles.low } as const;
  return (
    <View pointerEvents={isSettled ? "auto" : "none"}>
      <Foot label={t("c_total")} amount={sale.total}>
        <View style={styles.row}>
          {onClose ? <AppButton {...lowButton} title={t("c_close")} onPress={onClose} /> : null}
          <AppButton {...lowButton} title={t("hist_email")} onPress={props.onMail} />
          {isPaid ? (
            <AppButton
              {...lowButton}
              title={t("hist_change_pay")}
              onPress={props.onChangePayment}
              style={[styles.low, styles.wider]}
            />
          ) : null}
          {isUntold ? (
            <AppButton {...lowButton} title={t("c_reprint")} onPress={props.onReprint} />
          ) : null}
        </View>
        <AppButton
          isOnNavy
          size="xl"
          disabled={isBusy}
          {...(isUntold
            ? { icon: RotateCcw, title: t("hist_void"), onPress: props.onTellAgain }
            : { icon: Printer, title: t("c_reprint"), onPress: props.onReprint })}
        />
      </Foot>
    </View>
  );
}

const styles = StyleSheet.create({
  voids: { flexDirection: "row", gap: 8, padding: 12, backgroundColor: colors.card },
  void: { flex: 1, height: 48, borderWidth: 1 },
  row: { flexDirection: "row", gap: 8 },
  low: { flexGrow: 1, flexBasis: 0, height: 48, paddingHorizontal: 4 },
  wider: { flexGrow: 1.6 },
});

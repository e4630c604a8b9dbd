/*
 * Names the voucher and offers two answers, keeping it or giving it back. The dialog doesn't close
 * itself: the parent has to stop rendering it after either answer.
 */
import { StyleSheet, View } from "react-native";
import type { VoucherEntry } from "../../shop/vouchers/voucherList";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Dialog } from "../../ui/Dialog";
import { colors } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";

type ReturnVoucherDialogProps = {
  voucher: VoucherEntry;
  onKeep: () => void;
  /**
   * Passed to `run` as a promise-returning function, so the work of giving back is tied to the
   * busy flag and not just to the press.
   */
  onGiveUp: () => Promise<void>;
};

/** Asks the cashier whether to give back a voucher that was already used for the bill. */
export function ReturnVoucherDialog({ voucher, onKeep, onGiveUp }: ReturnVoucherDialogProps) {
  const { t } = useLang();
  // Disables both buttons, so the cashier can neither choose to keep the voucher nor press again
  // while it is being given back.
  const [isBusy, run] = useBusy();
  return (
    <Dialog title={t("vou_cancel_title")}>
      <AppText color={colors.muted} style={styles.words}>
        {`${t("ok_voucher")} ${voucher.kode} - ${voucher.nama}`}
      </AppText>
      <View style={styles.buttons}>
        <AppButton variant="navy" disabled={isBusy} title={t("vou_keep")} onPress={onKeep} />
        <AppButton
          variant="danger"
          disabled={isBusy}
          title={t("vou_cancel_promo")}
          onPress={() => void run(onGiveUp)}
        />
      </View>
    </Dialog>
  );
}

const styles = StyleSheet.create({
  words: { marginTop: 8, lineHeight: 20 },
  buttons: { gap: 8, marginTop: 20 },
});

import { StyleSheet, View } from "react-native";
import { appAlert } from "../../base/alerts";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { activeLines } from "../../shop/orders/lines";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Dialog } from "../../ui/Dialog";
import { colors } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import type { CashierBill } from "./useCashierBill";

/** Asks what to do with the open bill's unsaved dishes before another bill replaces them. */
export function ReplaceBillDialog({ cashier }: { cashier: CashierBill }) {
  const { t } = useLang();
  const { open, confirmPendingLoad, saveAndLoadPending, dropPendingLoad } = cashier;
  const [, run] = useBusy();
  const n = activeLines(open.get().lines).length;
  const save = () => run(() => saveAndLoadPending().catch(() => appAlert(t("shift_db_error"))));
  return (
    <Dialog title={t("loadConfirmTitle")} onClose={dropPendingLoad}>
      <AppText size={15} color={colors.muted} style={styles.question}>
        {fillPlaceholders(t("loadConfirmBody"), { n })}
      </AppText>
      <View style={styles.answers}>
        <AppButton
          variant="secondary"
          fullWidth={false}
          title={t("cancel")}
          onPress={dropPendingLoad}
          style={styles.answer}
        />
        <AppButton
          variant="danger"
          fullWidth={false}
          title={t("loadAction")}
          onPress={confirmPendingLoad}
          style={styles.answer}
        />
      </View>
      <AppButton size="xl" title={t("loadSaveFirst")} onPress={save} />
    </Dialog>
  );
}

const styles = StyleSheet.create({
  question: { marginTop: 8, lineHeight: 22 },
  answers: { flexDirection: "row", gap: 8, marginTop: 20, marginBottom: 8 },
  answer: { flex: 1 },
});

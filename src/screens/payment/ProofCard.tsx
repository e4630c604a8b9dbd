import { Image, StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Camera } from "../../ui/icons";
import { Panel } from "../../ui/Panel";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import type { PaymentProof } from "./usePaymentProof";

/** Takes the photo that some merchants require as proof of a payment. */
export function ProofCard({ proof }: { proof: PaymentProof }) {
  const { t } = useLang();
  const { photo, busy, takeProof } = proof;
  return (
    <Panel title={t("pay_proof_title")}>
      <View style={styles.row}>
        {photo ? (
          <Image
            accessibilityLabel={t("pay_proof_title")}
            source={{ uri: photo }}
            style={styles.photo}
          />
        ) : (
          <View style={[styles.photo, styles.noPhoto]}>
            <Camera size={32} color={colors.faint} />
          </View>
        )}
        <View style={styles.side}>
          <ProofState {...proof} />
          <AppButton
            size="sm"
            variant="secondary"
            title={t(photo ? "pay_proof_retake" : "pay_proof_take")}
            disabled={busy}
            onPress={takeProof}
            fullWidth={false}
            style={styles.button}
          />
        </View>
      </View>
    </Panel>
  );
}

function ProofState({ photo, address, busy }: PaymentProof) {
  const { t } = useLang();
  if (busy) return <AppText color={colors.muted}>{t("pay_proof_uploading")}</AppText>;
  if (address) {
    const text = `✓ ${t("pay_proof_uploaded")}`;
    return (
      <AppText weight="semibold" color={colors.greenDark}>
        {text}
      </AppText>
    );
  }
  return photo ? null : <AppText color={colors.muted}>{t("pay_proof_required")}</AppText>;
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 16 },
  photo: { width: 104, height: 104, borderRadius: radius.lg, backgroundColor: colors.bg },
  noPhoto: { alignItems: "center", justifyContent: "center" },
  side: { flex: 1, gap: 12 },
  button: { alignSelf: "flex-start", height: 44 },
});

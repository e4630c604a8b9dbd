import { StyleSheet, View } from "react-native";
import { grantExpiredText } from "../../staff/signIn/grantExpiredText";
import type { LoginBlock } from "../../staff/signIn/passwordStage";
import { AppButton } from "../../ui/Button";
import { ErrorRow } from "../../ui/ErrorRow";
import { TextLink } from "../../ui/TextLink";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";

/**
 * Replaces the sign-in form if the device isn't bound to a terminal, or if the user's offline grant
 * has expired.
 */
export function LoginBlockedNotice({ block, onClose }: { block: LoginBlock; onClose: () => void }) {
  const { t } = useLang();
  return (
    <View>
      <ErrorRow
        text={block === "grant-expired" ? grantExpiredText() : t("terminal_unbound_hint")}
      />
      {block === "unbound" ? (
        <AppButton
          title={t("login_claim")}
          onPress={() => openRoute("BranchPicker")}
          style={styles.claim}
        />
      ) : null}
      <TextLink title={t("c_back")} onPress={onClose} style={styles.back} />
    </View>
  );
}

const styles = StyleSheet.create({
  claim: { marginTop: 16 },
  back: { alignSelf: "center", marginTop: 8 },
});

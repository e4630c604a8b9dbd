/*
 * Confirms which branch and terminal this device is bound to, and adds a line if the binding ended
 * someone else's session. It keeps no state: both facts come in as props from the card that did
 * the binding.
 */
import { StyleSheet, View } from "react-native";
import type { TerminalBinding } from "../../session/types";
import { AppText } from "../../ui/AppText";
import { Check } from "../../ui/icons";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type BoundTerminalNoticeProps = {
  binding: TerminalBinding;
  /** Whether the binding has ended another user's session on this terminal. */
  tookOver: boolean;
};

export function BoundTerminalNotice({ binding, tookOver }: BoundTerminalNoticeProps) {
  const { t } = useLang();
  // A branch without a name is shown by its id. With the name "Centre", the code "T1" and the tag
  // "A", the line ends in "Centre · T1 (A)".
  const { branchName, branchId, terminalCode, tag } = binding;
  return (
    <View style={styles.box}>
      <Check color={colors.greenDark} size={22} />
      <View style={styles.texts}>
        <AppText weight="semibold" size={15} color={colors.greenDark} style={styles.line}>
          {`${t("inst_bound_as")} ${branchName || branchId} · ${terminalCode} (${tag})`}
        </AppText>
        {tookOver ? (
          <AppText size={13} color={colors.muted} style={styles.line}>
            {t("inst_kicked")}
          </AppText>
        ) : null}
      </View>
    </View>
  );
}

/**
 * `flex: 1` on the texts lets a long branch name wrap beside the icon instead of running out of
 * the box.
 */
const styles = StyleSheet.create({
  box: {
    flexDirection: "row",
    alignItems: "center",
    gap: 10,
    marginTop: 14,
    padding: 12,
    borderRadius: radius.lg,
    backgroundColor: colors.paleGreen,
  },
  texts: { flex: 1, gap: 4 },
  line: { lineHeight: 20 },
});

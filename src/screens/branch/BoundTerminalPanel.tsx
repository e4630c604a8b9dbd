import { useState } from "react";
import { StyleSheet, View } from "react-native";
import type { TerminalBinding } from "../../session/types";
import { AppText } from "../../ui/AppText";
import { TextLink } from "../../ui/TextLink";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { LeaveBranchDialog } from "./LeaveBranchDialog";

/** Shows to which terminal the device is bound, and a link to unbind it. */
export function BoundTerminalPanel({ binding }: { binding: TerminalBinding }) {
  const { t } = useLang();
  const [isLeaving, setIsLeaving] = useState(false);
  const { branchName, branchId, terminalCode, tag } = binding;
  return (
    <View style={styles.card}>
      <AppText weight="semibold" size={15} style={styles.text}>
        {`${branchName || branchId} · ${terminalCode} (${tag})`}
      </AppText>
      <TextLink title={t("exit_branch")} color={colors.red} onPress={() => setIsLeaving(true)} />
      {isLeaving ? <LeaveBranchDialog onClose={() => setIsLeaving(false)} /> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "center",
    justifyContent: "space-between",
    columnGap: 16,
    marginTop: 16,
    paddingVertical: 8,
    paddingHorizontal: 16,
    borderRadius: radius.xl,
    backgroundColor: colors.card,
  },
  text: { flexShrink: 1, marginVertical: 8, lineHeight: 22 },
});

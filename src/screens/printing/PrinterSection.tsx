import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { Panel } from "../../ui/Panel";
import { colors, useHasSideColumn } from "../../ui/theme";

type PrinterSectionProps = { title: string; detail?: string; children?: ReactNode };

/**
 * A section of the printer screen's side column. On narrow screens, which have no such column, it
 * is a card.
 */
export function PrinterSection({ title, detail, children }: PrinterSectionProps) {
  const hasSideColumn = useHasSideColumn();
  const content = (
    <>
      <View style={styles.words}>
        <AppText accessibilityRole="header" weight="bold" size={16}>
          {title}
        </AppText>
        {detail ? (
          <AppText size={13} color={colors.muted} style={styles.detail}>
            {detail}
          </AppText>
        ) : null}
      </View>
      {children}
    </>
  );
  return hasSideColumn ? (
    <View style={styles.section}>{content}</View>
  ) : (
    <Panel style={styles.card}>{content}</Panel>
  );
}

const styles = StyleSheet.create({
  section: {
    gap: 8,
    marginHorizontal: -20,
    paddingHorizontal: 16,
    paddingBottom: 16,
    borderBottomWidth: 1,
    borderColor: colors.line,
  },
  card: { gap: 8, padding: 12 },
  words: { gap: 2 },
  detail: { lineHeight: 18 },
});

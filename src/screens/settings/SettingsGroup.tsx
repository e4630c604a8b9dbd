/*
 * Draws one group of settings: a title that screen readers announce as a header, above a link
 * panel holding the rows that the caller passes in.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { LinkPanel } from "../../ui/LinkRow";

export function SettingsGroup({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={styles.group}>
      <AppText accessibilityRole="header" weight="semibold" size={16} style={styles.title}>
        {title}
      </AppText>
      <LinkPanel>{children}</LinkPanel>
    </View>
  );
}

const styles = StyleSheet.create({ group: { gap: 6 }, title: { paddingHorizontal: 4 } });

import type { ReactNode } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { ScreenHeader } from "../../ui/ScreenHeader";
import { colors, wideCenterSm } from "../../ui/theme";

type SetupPageProps = {
  title: string;
  /** Absent where there is no way back. */
  onBack?: () => void;
  /** For a page that has room to spare on most devices. */
  isCentred?: boolean;
  children: ReactNode;
};

/** An install screen: one column that scrolls where it must. */
export function SetupPage({ title, onBack, isCentred, children }: SetupPageProps) {
  return (
    <View style={styles.page}>
      <ScreenHeader title={title} onBack={onBack} />
      <ScrollView
        contentContainerStyle={[styles.content, isCentred && styles.centred, { paddingBottom: 24 }]}
        keyboardShouldPersistTaps="handled"
      >
        <View style={wideCenterSm}>{children}</View>
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  content: { flexGrow: 1, paddingHorizontal: 20, paddingTop: 20 },
  centred: { justifyContent: "center" },
});

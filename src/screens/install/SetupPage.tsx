import type { ReactNode } from "react";
import { KeyboardAvoidingView, ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { colors, wideCenterSm } from "../../ui/theme";

type SetupPageProps = {
  /** For a page that has room to spare on most devices. */
  isCentred?: boolean;
  children: ReactNode;
};

/** What stands below the bar of an install screen: one column that scrolls where it must. */
export function SetupPage({ isCentred, children }: SetupPageProps) {
  const { bottom } = useSafeAreaInsets();
  return (
    <KeyboardAvoidingView behavior="padding" style={styles.page}>
      <ScrollView
        contentContainerStyle={[
          styles.content,
          isCentred && styles.centred,
          { paddingBottom: bottom + 24 },
        ]}
        keyboardShouldPersistTaps="handled"
      >
        <View style={wideCenterSm}>{children}</View>
      </ScrollView>
    </KeyboardAvoidingView>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  content: { flexGrow: 1, paddingHorizontal: 20, paddingTop: 20 },
  centred: { justifyContent: "center" },
});

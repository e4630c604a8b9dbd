import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { ScreenHeader } from "../../ui/ScreenHeader";
import { ScrollView } from "../../ui/scrolling";
import { colors, wideCenterSm } from "../../ui/theme";

type SetupPageProps = {
  title: string;
  /** Leave it out if the user can't go back. */
  onBack?: () => void;
  /** Centres the content vertically. For pages that are lower than most screens. */
  isCentred?: boolean;
  children: ReactNode;
};

/** A page of the device setup: a header and one column that scrolls if needed. */
export function SetupPage({ title, onBack, isCentred, children }: SetupPageProps) {
  return (
    <View style={styles.page}>
      <ScreenHeader title={title} onBack={onBack} />
      <ScrollView
        contentContainerStyle={[styles.content, isCentred && styles.centred, { paddingBottom: 24 }]}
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

import { StyleSheet, View } from "react-native";
import { ScreenHeader } from "../ui/ScreenHeader";
import { colors } from "../ui/theme";
import { canGoBack, goBack } from "./navigation";

/** Holds the place of a screen that is still to come: its title, and a way back. */
export function LaterScreen({ title, hasBar }: { title: string; hasBar: boolean }) {
  return (
    <View style={styles.screen}>
      {hasBar ? null : <ScreenHeader title={title} onBack={canGoBack() ? goBack : undefined} />}
    </View>
  );
}

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: colors.bg } });

import { StyleSheet, TouchableOpacity, View } from "react-native";
import { BackChevron } from "../ui/BackChevron";
import { useLang } from "../ui/useLang";
import { canGoBack, goBack } from "./navigation";

/** The way back on a screen without a bar. Where there is none, its place stays empty. */
export function BackArrow() {
  const { t } = useLang();
  if (!canGoBack()) return <View style={styles.place} />;
  return (
    <TouchableOpacity
      accessibilityRole="button"
      accessibilityLabel={t("c_back")}
      onPress={goBack}
      style={styles.place}
    >
      <BackChevron color="#4A4A4A" />
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  place: { width: 44, height: 44, marginLeft: -8, justifyContent: "center" },
});

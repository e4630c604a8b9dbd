/*
 * Shows the logo and the name as one accessible element, so that a screen reader announces the
 * name once. Both grow in a wide window, and the row's height grows with them.
 */
import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { BrandLogo } from "../../ui/BrandLogo";
import { colors, useIsWide } from "../../ui/theme";

export function BrandName() {
  const wide = useIsWide();
  return (
    <View accessible accessibilityLabel="Tamboru" style={[styles.row, wide && styles.rowWide]}>
      <BrandLogo width={wide ? 84 : 70} />
      <AppText weight="bold" size={wide ? 38 : 32} color={colors.navy}>
        Tamboru
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { height: 72, flexDirection: "row", alignItems: "center", gap: 12 },
  rowWide: { height: 86 },
});

import { useState } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { isRememberOn, setRememberFlag } from "../../staff/signIn/rememberFlag";
import { AppText } from "../../ui/AppText";
import { Check } from "../../ui/icons";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

export function RememberMeCheckbox() {
  const { t } = useLang();
  const [ticked, setTicked] = useState(isRememberOn);
  const toggle = () => {
    setRememberFlag(!ticked);
    setTicked(!ticked);
  };
  return (
    <TouchableOpacity
      accessibilityRole="checkbox"
      accessibilityLabel={t("g_login_remember")}
      aria-checked={ticked}
      activeOpacity={0.8}
      onPress={toggle}
      style={styles.row}
    >
      <View style={[styles.box, ticked && styles.boxTicked]}>
        {ticked ? <Check color={colors.white} size={16} /> : null}
      </View>
      <AppText size={15}>{t("g_login_remember")}</AppText>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 10, minHeight: 44, paddingRight: 8 },
  box: {
    width: 22,
    height: 22,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.xs,
    borderWidth: 1.5,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
  },
  boxTicked: { borderColor: colors.orange, backgroundColor: colors.orange },
});

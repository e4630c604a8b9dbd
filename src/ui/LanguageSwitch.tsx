import { StyleSheet, TouchableOpacity, View } from "react-native";
import type { Lang } from "../base/i18n/language";
import { AppText } from "./AppText";
import { colors, radius } from "./theme";
import { useLang } from "./useLang";

const LANGUAGES: readonly Lang[] = ["id", "en"];

const onGroundLook = { ground: colors.line, ink: colors.navy, inkOfChosen: colors.white };
const onNavyLook = {
  ground: "rgba(255, 255, 255, 0.14)",
  ink: colors.white,
  inkOfChosen: colors.navy,
};

/** Switches between Indonesian and English. Shows nothing if the branch has locked the language. */
export function LanguageSwitch({ onNavy = false }: { onNavy?: boolean }) {
  const { lang, setLang, isLocked } = useLang();
  if (isLocked) return null;
  const look = onNavy ? onNavyLook : onGroundLook;
  return (
    <View accessibilityRole="radiogroup" style={[styles.group, { backgroundColor: look.ground }]}>
      {LANGUAGES.map((each) => {
        const isChosen = each === lang;
        return (
          <TouchableOpacity
            key={each}
            accessibilityRole="radio"
            aria-checked={isChosen}
            onPress={() => setLang(each)}
            style={[styles.choice, isChosen && { backgroundColor: look.ink }]}
          >
            <AppText weight="bold" size={16} color={isChosen ? look.inkOfChosen : look.ink}>
              {each.toUpperCase()}
            </AppText>
          </TouchableOpacity>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  group: {
    flexDirection: "row",
    width: 104,
    height: 44,
    borderRadius: radius.lg,
  },
  choice: { flex: 1, alignItems: "center", justifyContent: "center", borderRadius: radius.lg },
});

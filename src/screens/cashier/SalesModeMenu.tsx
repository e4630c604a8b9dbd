import { Pressable, StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { Check } from "../../ui/icons";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type SalesModeMenuProps = {
  modes: readonly string[];
  chosen: string;
  onChoose: (mode: string) => void;
  onClose: () => void;
};

/** A list of the sales modes, such as "DINE IN". It opens over the dishes. */
export function SalesModeMenu({ modes, chosen, onChoose, onClose }: SalesModeMenuProps) {
  const { t } = useLang();
  return (
    <View style={StyleSheet.absoluteFill}>
      <Pressable accessible={false} onPress={onClose} style={StyleSheet.absoluteFill} />
      <View accessibilityRole="radiogroup" accessibilityLabel={t("modeTx")} style={styles.list}>
        {modes.map((mode) => {
          const isChosen = mode === chosen;
          return (
            <TouchableOpacity
              key={mode}
              accessibilityRole="radio"
              aria-checked={isChosen}
              onPress={() => onChoose(mode)}
              style={[styles.mode, isChosen && styles.chosen]}
            >
              <AppText weight="semibold" size={16} color={colors.navy} style={styles.name}>
                {mode}
              </AppText>
              {isChosen ? <Check size={20} color={colors.navy} /> : null}
            </TouchableOpacity>
          );
        })}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  list: {
    position: "absolute",
    top: 60,
    left: 12,
    width: 260,
    padding: 6,
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
    boxShadow: "0 8px 24px rgba(16, 24, 69, 0.18)",
  },
  mode: {
    flexDirection: "row",
    alignItems: "center",
    height: 52,
    paddingHorizontal: 14,
    borderRadius: radius.lg,
  },
  chosen: { backgroundColor: colors.paleBlue },
  name: { flex: 1 },
});

import { StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { ChevronRight, type Icon } from "../../ui/icons";
import { colors, radius } from "../../ui/theme";

type CardLinkProps = {
  icon: Icon;
  title: string;
  detail: string;
  isDanger?: boolean;
  onPress: () => void;
};

export function CardLink({ icon: Sign, title, detail, isDanger, onPress }: CardLinkProps) {
  return (
    <TouchableOpacity accessibilityRole="button" onPress={onPress} style={styles.card}>
      <View style={[styles.tile, isDanger && styles.danger]}>
        <Sign size={24} color={isDanger ? colors.red : colors.navy} />
      </View>
      <View style={styles.words}>
        <AppText weight="semibold" size={16} color={colors.navy}>
          {title}
        </AppText>
        <AppText size={13} color={colors.muted}>
          {detail}
        </AppText>
      </View>
      <ChevronRight size={20} color={colors.navy} />
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  card: {
    flexGrow: 1,
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    padding: 12,
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  tile: {
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.lg,
    backgroundColor: colors.paleBlue,
  },
  danger: { backgroundColor: colors.paleRed },
  words: { flex: 1 },
});

import { StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "./AppText";
import { ChevronRight, type Icon } from "./icons";
import { colors } from "./theme";

type RowLinkProps = {
  title: string;
  detail?: string;
  value?: string;
  icon?: Icon;
  onPress: () => void;
};

/** A row that leads on. Several of them share a panel, with a hairline between them. */
export function RowLink({ title, detail, value, icon: Sign, onPress }: RowLinkProps) {
  return (
    <TouchableOpacity accessibilityRole="button" onPress={onPress} style={styles.row}>
      {Sign ? <Sign size={24} color={colors.navy} /> : null}
      <View style={styles.words}>
        <AppText weight="semibold" size={16} color={colors.navy}>
          {title}
        </AppText>
        {detail ? (
          <AppText size={13} color={colors.muted}>
            {detail}
          </AppText>
        ) : null}
      </View>
      {value ? (
        <AppText weight="semibold" size={15} color={colors.muted}>
          {value}
        </AppText>
      ) : null}
      <ChevronRight size={20} color={colors.navy} />
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 52 },
  words: { flex: 1 },
});

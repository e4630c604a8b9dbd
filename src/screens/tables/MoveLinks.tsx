import { StyleSheet, View } from "react-native";
import { tOf } from "../../base/i18n/lookup";
import { AppText } from "../../ui/AppText";
import { LinkPanel, LinkRow } from "../../ui/LinkRow";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";

/**
 * Links to the screens that move the orders or some dishes of seated guests to another table, and
 * to the map of tables. The title, the hint and the last link are Indonesian in every language.
 */
export function MoveLinks() {
  const { t } = useLang();
  return (
    <View style={styles.part}>
      <AppText accessibilityRole="header" weight="bold" size={15}>
        {tOf("bok_move_title", "id")}
      </AppText>
      <AppText color={colors.muted} style={styles.hint}>
        {tOf("bok_move_hint", "id")}
      </AppText>
      <LinkPanel>
        <LinkRow title={t("moveItems")} onPress={() => openRoute("MoveItems", {})} />
        <LinkRow title={t("moveTable")} onPress={() => openRoute("MoveTable", {})} />
        <LinkRow title={tOf("bok_layout_link", "id")} onPress={() => openRoute("Tables")} />
      </LinkPanel>
    </View>
  );
}

const styles = StyleSheet.create({
  part: { gap: 4, paddingTop: 8 },
  hint: { marginBottom: 6, lineHeight: 20 },
});

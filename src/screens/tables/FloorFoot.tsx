import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { FootButton } from "../../ui/FootButton";
import { Settings2 } from "../../ui/icons";
import { colors, useHasSideColumn } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";

type FloorFootProps = {
  /**
   * How often the cashier has pressed the button for an order without a table since the screen was
   * opened.
   */
  quickSales: number;
  onQuickSale: () => void;
  onManage: () => void;
};

/**
 * The foot of the table map. Begins orders for guests without a table, and opens the sheet that
 * adds and deletes tables.
 */
export function FloorFoot({ quickSales, onQuickSale, onManage }: FloorFootProps) {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const beginQuickSale = () => {
    onQuickSale();
    // The cashier screen asks the cashier before it replaces unsaved dishes.
    openRoute("Cashier", { loadItems: [] });
  };
  const note =
    quickSales > 0 ? (
      <AppText
        weight="medium"
        size={hasSideColumn ? 15 : 14}
        color={colors.white}
        style={hasSideColumn ? styles.line : styles.side}
      >
        {fillPlaceholders(t("tbl.qsNote"), { n: quickSales })}
      </AppText>
    ) : null;
  return (
    <Foot>
      {hasSideColumn ? note : null}
      <View style={styles.row}>
        {hasSideColumn ? null : note}
        <FootButton icon={Settings2} title={t("tbl_manage")} onPress={onManage} isBroad />
        <View style={styles.next}>
          <AppButton size="xl" title={`${t("tbl_quick")} ›`} onPress={beginQuickSale} />
        </View>
      </View>
    </Foot>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 8 },
  line: { paddingHorizontal: 4, lineHeight: 16 },
  side: { flex: 1, paddingLeft: 4, lineHeight: 18 },
  next: { flex: 2 },
});

import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { countStockWarnings } from "../../shop/stock/stockRules";
import { SegmentedControl } from "../../ui/ChoiceChips";
import { Screen } from "../../ui/Screen";
import { SideColumn } from "../../ui/SideColumn";
import { ScrollView } from "../../ui/scrolling";
import { colors, useHasSideColumn } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { goBack } from "../navigation";
import { StockList } from "./StockList";
import { StockSettings } from "./StockSettings";
import { useStock } from "./useStock";
import { useStockCountFoot } from "./useStockCountFoot";

const PAGES = ["items", "settings"] as const;

/** Shows the remaining stock of each dish, and the stock settings. */
export function StockScreen() {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const { stock, hasFailed, step, flip, changeOptions, whenStored } = useStock();
  const [page, setPage] = useState<(typeof PAGES)[number]>("items");

  const [search, setSearch] = useState("");
  const list = (
    <StockList
      stock={stock}
      hasFailed={hasFailed}
      search={search}
      onSearch={setSearch}
      onStep={step}
      onFlip={flip}
    />
  );
  const settings = stock ? <StockSettings {...stock} onChange={changeOptions} /> : null;
  const foot = useStockCountFoot(stock?.items ?? [], whenStored);
  return (
    <Screen
      title={t("stock.title")}
      sub={
        stock ? `${countStockWarnings(stock.items, stock.options)} ${t("dash_restock")}` : undefined
      }
      onBack={goBack}
    >
      {hasSideColumn ? (
        <View style={styles.columns}>
          {list}
          <SideColumn foot={foot} style={styles.ground}>
            {settings}
          </SideColumn>
        </View>
      ) : (
        <>
          <View style={styles.pages}>
            <SegmentedControl
              isOnGround
              choices={PAGES}
              labelOf={(each) => t(each === "items" ? "title_stock" : "title_settings")}
              chosen={page}
              onChoose={setPage}
            />
          </View>
          {page === "items" ? (
            list
          ) : (
            <ScrollView style={styles.rest} contentContainerStyle={styles.settings}>
              {settings}
            </ScrollView>
          )}
          {foot}
        </>
      )}
    </Screen>
  );
}

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: "row" },
  ground: { backgroundColor: colors.bg },
  pages: { padding: 12, paddingBottom: 0 },
  rest: { flex: 1 },
  settings: { gap: 12, padding: 12 },
});

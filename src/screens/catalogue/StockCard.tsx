import { memo } from "react";
import { StyleSheet, View } from "react-native";
import type { StockItem } from "../../shop/stock/stockItems";
import { AppText } from "../../ui/AppText";
import { Utensils } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { QuantityStepper } from "../../ui/QuantityStepper";
import { SwitchRow } from "../../ui/SwitchRow";
import { colors, radius, useHasWideContent } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type StockCardProps = {
  item: StockItem;
  mark: "empty" | "low" | null;
  onStep: (id: string, by: 1 | -1) => void;
  onFlip: (id: string, name: "online" | "track") => void;
};

/** A dish with its remaining stock, which staff can change here. */
export const StockCard = memo(function StockCard(props: StockCardProps) {
  const { item, mark, onStep, onFlip } = props;
  const { id, name, group, stock, online, track } = item;
  const { t } = useLang();
  const hasWideContent = useHasWideContent();
  const switches = (
    <View style={[styles.switches, hasWideContent && styles.beside]}>
      <SwitchRow
        label={t("stock.showOnline")}
        on={online}
        onPress={() => onFlip(id, "online")}
        style={styles.switch}
      />
      <SwitchRow
        label={t("stock.trackItem")}
        on={track}
        onPress={() => onFlip(id, "track")}
        style={styles.switch}
      />
    </View>
  );
  return (
    <View role="group" aria-label={name} style={[styles.card, mark && styles.marked]}>
      <View style={styles.row}>
        {hasWideContent ? (
          <View style={styles.picture}>
            <Utensils size={20} color={colors.faint} />
          </View>
        ) : null}
        <View style={styles.words}>
          <AppText weight="semibold" size={16} style={styles.name}>
            {name}
          </AppText>
          <AppText size={13} color={colors.muted} style={styles.detail}>
            {joinTexts([group, `${t("unit_left")} ${stock ?? "–"}`], " - ")}
            {mark ? " - " : null}
            {mark ? (
              <AppText weight="semibold" size={13} color={colors.red}>
                {t(mark === "empty" ? "stock.empty" : "stock.low")}
              </AppText>
            ) : null}
          </AppText>
        </View>
        {hasWideContent ? switches : null}
        <QuantityStepper
          label={name}
          quantity={stock}
          large={hasWideContent}
          lessDisabled={!stock}
          onLess={() => onStep(id, -1)}
          onMore={() => onStep(id, 1)}
        />
      </View>
      {hasWideContent ? null : switches}
    </View>
  );
});

const styles = StyleSheet.create({
  card: {
    gap: 4,
    paddingVertical: 8,
    paddingHorizontal: 12,
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  marked: { borderColor: colors.red },
  row: { flexDirection: "row", alignItems: "center", gap: 12 },
  picture: {
    alignItems: "center",
    justifyContent: "center",
    width: 48,
    height: 48,
    borderRadius: radius.lg,
    backgroundColor: colors.bg,
  },
  words: { flex: 1 },
  name: { lineHeight: 20 },
  detail: { lineHeight: 18 },
  switches: { flexDirection: "row", gap: 20 },
  beside: { width: 380, marginHorizontal: 8 },
  switch: { flex: 1 },
});

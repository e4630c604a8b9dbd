import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { AppText } from "../../ui/AppText";
import { MoneyText } from "../../ui/Money";
import { TextLink } from "../../ui/TextLink";
import { TotalRow } from "../../ui/TotalRow";
import { colors, rp, useHasSideColumn } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { RefundRows } from "./RefundRows";
import type { DishVoidState } from "./useDishVoid";

type VoidDishesSummaryProps = {
  order: DishVoidState;
  /** The sale's number as a text. `place`: the table and the cashier. */
  title: string;
  place: string;
};

/** Shows the sale's total before and after the void, and the refund. */
export function VoidDishesSummary({ order, title, place }: VoidDishesSummaryProps) {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const { last, pickedCount, rest } = order;
  const { before, voided, left, back } = order.figures;
  return (
    <>
      {last ? null : (
        <View style={styles.words}>
          <AppText accessibilityRole="header" weight="bold" size={18} style={styles.title}>
            {t("cx_confirm_split")}
          </AppText>
          <AppText size={15}>
            <MoneyText
              weight="semibold"
              size={15}
              text={`${fillPlaceholders(t("itemCount"), { n: pickedCount })} (${rp(voided)}) `}
            />
            {t("cx_to_cancel")}
          </AppText>
          <AppText color={colors.muted}>{t("cx_stock_back")}</AppText>
        </View>
      )}
      <View style={[styles.figures, (hasSideColumn || !last) && styles.torn]}>
        <View>
          <AppText size={13} color={colors.muted}>
            {title}
          </AppText>
          {place ? (
            <AppText size={13} color={colors.muted}>
              {place}
            </AppText>
          ) : null}
        </View>
        <TotalRow size={16} label={t("cx_total_before")} amount={before} />
        <TotalRow isLess size={16} label={t("cx_voided")} amount={`-${rp(voided)}`} />
        <TotalRow strong size={16} label={t("cx_remain")} amount={left} />
        {voided > 0 ? <RefundRows back={back} /> : null}
      </View>
      {rest ? (
        <View>
          <AppText color={colors.muted}>{t("cx_to_pay")}</AppText>
          <TextLink
            title={`${t("cx_remain")} ${rp(rest.total ?? 0)} ›`}
            color={colors.blueDark}
            onPress={() => openRoute("Pay", rest)}
            style={styles.link}
          />
        </View>
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  words: { gap: 4 },
  title: { lineHeight: 24 },
  figures: { gap: 8 },
  torn: {
    marginTop: 4,
    paddingTop: 16,
    borderTopWidth: 1,
    borderStyle: "dashed",
    borderColor: colors.stroke,
  },
  link: { alignItems: "flex-start" },
});

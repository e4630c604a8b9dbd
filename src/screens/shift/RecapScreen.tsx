import { useCallback, useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { TextKey } from "../../base/i18n/lookup";
import { loadRecap, type RecapData } from "../../shop/recap/loadRecap";
import { RECAP_RANGES, type RecapRange } from "../../shop/recap/range";
import { loadOrAwaitFirstSales, onPulled } from "../../sync/pull/pullMaster";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ChoiceChips } from "../../ui/ChoiceChips";
import { Foot } from "../../ui/Foot";
import { joinTexts } from "../../ui/joinTexts";
import { Money, MoneyText } from "../../ui/Money";
import { NoticeBand } from "../../ui/NoticeBand";
import { ScrollView } from "../../ui/scrolling";
import { colors, rp, useHasSideColumn, wideCenterLg } from "../../ui/theme";
import { useConnectivity } from "../../ui/useConnectivity";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { usePullOfAllSales } from "../history/usePullOfAllSales";
import { getUserName } from "../home/headerNames";
import { ScreenWithDrawerMenu } from "../home/ScreenWithDrawerMenu";
import { openRoute } from "../navigation";
import { RecapCards } from "./RecapCards";

const RANGE_KEYS: Record<RecapRange, TextKey> = {
  "Hari Ini": "qel_today",
  Kemarin: "qel_yesterday",
  "7 Hari": "qel_7days",
};

const EMPTY_RECAP: RecapData = {
  gross: 0,
  trx: 0,
  expense: 0,
  pettyCash: 0,
  byMethod: [],
  byMenu: [],
  customMenu: [],
  byCat: [],
  charges: {},
  byMode: [],
  byUser: [],
  promo: [],
  cancelled: [],
  hours: "",
  shiftLabel: "",
};

/** Sums up the sales of today, of yesterday or of the last 7 days. */
export function RecapScreen() {
  const { t } = useLang();
  // On a screen of this width, everything in the foot fits into one row.
  const hasWideFoot = useHasSideColumn();
  const [range, setRange] = useState<RecapRange>("Hari Ini");
  const load = useCallback(
    async () => ({
      recap: await loadOrAwaitFirstSales(
        () => loadRecap(range),
        (recap) => recap === null,
      ),
    }),
    [range],
  );
  const { data, hasFailed, readAgain } = useFreshData(load);
  useEffect(() => onPulled(readAgain), [readAgain]);
  usePullOfAllSales(useConnectivity().online);
  const recap = data?.recap ?? EMPTY_RECAP;

  const rangeName = t(RANGE_KEYS[range]);
  const label = `${t("hist_col_total")} · ${rangeName}`;
  const sales = joinTexts([
    `${recap.trx} ${t("unit_trx")}`,
    // These are the hours of the present shift, so they are only shown for today.
    range === "Hari Ini" ? recap.hours : "",
  ]);
  const netText = fillPlaceholders(t("rcp_net"), { n: rp(recap.gross - recap.expense) });
  const buttons = (
    <View style={styles.buttons}>
      <AppButton
        size="lg"
        variant="onNavy"
        fullWidth={false}
        title={t("rcp_history_btn")}
        onPress={() => openRoute("History")}
        style={styles.history}
      />
      <AppButton
        size="xl"
        fullWidth={false}
        title={`${t("rcp_close_btn")} ›`}
        onPress={() => openRoute("EndShift")}
        style={styles.close}
      />
    </View>
  );

  return (
    <ScreenWithDrawerMenu
      title={t("title_recap")}
      sub={recap.shiftLabel || `${t("fallback_shift")} · ${t("c_cashier")} ${getUserName()}`}
    >
      <ScrollView contentContainerStyle={styles.content}>
        <View style={[styles.column, hasWideFoot && wideCenterLg]}>
          <ChoiceChips
            choices={RECAP_RANGES}
            labelOf={(each) => t(RANGE_KEYS[each])}
            chosen={range}
            onChoose={setRange}
          />
          {data ? <RecapCards recap={recap} /> : null}
        </View>
      </ScrollView>
      {hasFailed ? <NoticeBand isFlat tone="red" text={t("shift_db_error")} /> : null}
      {hasWideFoot ? (
        <View style={styles.foot}>
          <View>
            <AppText weight="semibold" size={15} color={colors.white}>
              {label}
            </AppText>
            {data ? (
              <Money amount={recap.gross} weight="bold" size={34} color={colors.white} />
            ) : (
              <AppText size={34} color={colors.white}>
                —
              </AppText>
            )}
          </View>
          <View style={styles.details}>
            {data ? (
              <>
                <AppText size={15} color={colors.white}>
                  {sales}
                </AppText>
                <MoneyText text={netText} weight="semibold" size={15} color={colors.white} />
              </>
            ) : null}
          </View>
          {buttons}
        </View>
      ) : (
        <Foot label={label} amount={data ? recap.gross : undefined}>
          {data ? (
            <View style={styles.lines}>
              <AppText size={15} color={colors.white} style={styles.line}>
                {sales}
              </AppText>
              <MoneyText
                text={netText}
                weight="semibold"
                size={15}
                color={colors.white}
                style={styles.line}
              />
            </View>
          ) : null}
          {buttons}
        </Foot>
      )}
    </ScreenWithDrawerMenu>
  );
}

const styles = StyleSheet.create({
  content: { padding: 12 },
  column: { gap: 12 },
  foot: {
    flexDirection: "row",
    alignItems: "center",
    gap: 40,
    height: 84,
    paddingLeft: 16,
    paddingRight: 12,
    backgroundColor: colors.navy,
  },
  details: { flex: 1, gap: 4 },
  // Two rows on a phone, one on an upright tablet.
  lines: { flexDirection: "row", flexWrap: "wrap", gap: 4, paddingHorizontal: 4 },
  line: { flexGrow: 1, flexShrink: 1, flexBasis: 300 },
  buttons: { flexDirection: "row", gap: 8 },
  history: { height: 64, paddingHorizontal: 12, flexGrow: 2, flexBasis: 0, minWidth: 143 },
  close: { flexGrow: 3, flexBasis: 0, minWidth: 184 },
});

import { StyleSheet, View } from "react-native";
import type { Turnover } from "../../shop/history/historyList";
import { methodName } from "../../shop/history/historyTxn";
import { AppText } from "../../ui/AppText";
import { ConnectionBadge } from "../../ui/ConnectionBadge";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { Money } from "../../ui/Money";
import { Panel } from "../../ui/Panel";
import { TextLink } from "../../ui/TextLink";
import { colors, useIsWide } from "../../ui/theme";
import type { Connectivity } from "../../ui/useConnectivity";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";

type TurnoverCardProps = {
  /** null until it is known. */
  turnover: Turnover | null;
  /** The date to which the turnover belongs; "All" if the list isn't limited to one date. */
  day: string;
  connectivity: Connectivity;
};

const MAX_METHODS = 4;

/**
 * Shows the turnover of the listed sales, in total and by payment method. Void and unpaid sales
 * don't count. The smaller methods are added up.
 */
export function TurnoverCard({ turnover, day, connectivity }: TurnoverCardProps) {
  const { t } = useLang();
  const wide = useIsWide();
  const otherLabel = t("sync_kind_other");
  const methods = (turnover?.byMethod ?? [])
    .map(({ method, sum }) => ({ method: methodName(method), sum }))
    .sort((a, b) => b.sum - a.sum);
  // The merchant may have a payment method that is named "Other". It is added to the app's own
  // group of that name.
  const shownMethods = methods.filter(({ method }) => method !== otherLabel).slice(0, MAX_METHODS);
  const smallerMethods = methods.filter((each) => !shownMethods.includes(each));
  if (smallerMethods.length > 0) {
    shownMethods.push({
      method: otherLabel,
      sum: smallerMethods.reduce((all, each) => all + each.sum, 0),
    });
  }
  return (
    <Panel style={styles.card}>
      <View style={wide && styles.columns}>
        <View style={wide && styles.whole}>
          <View style={styles.head}>
            <AppText color={colors.muted}>{t("hist_omzet")}</AppText>
            {wide ? null : <ConnectionBadge connectivity={connectivity} />}
          </View>
          {turnover ? (
            <>
              <Money
                amount={turnover.sum}
                weight="bold"
                size={wide ? 28 : 24}
                color={colors.navy}
                style={styles.sum}
              />
              <AppText size={13} color={colors.muted} style={styles.count}>
                {`${turnover.count} ${t("hist_trx")} - ${t("hist_sales_on")} : ${day}`}
              </AppText>
            </>
          ) : (
            <View style={styles.waiting}>
              <LoadingPlaceholder width={160} height={24} />
            </View>
          )}
        </View>
        <View style={wide ? styles.list : styles.pairs}>
          {shownMethods.map(({ method, sum }) => (
            <View key={method} style={[styles.method, wide ? null : styles.half]}>
              <AppText color={colors.muted} numberOfLines={1} style={styles.name}>
                {method}
              </AppText>
              <Money amount={sum} weight="semibold" />
            </View>
          ))}
        </View>
      </View>
      <View style={[styles.links, wide && styles.wideLinks]}>
        <RouteLink title={t("hist_detail_recap")} to="Recap" />
        <RouteLink title={t("hist_qel")} to="QelOrder" />
        <RouteLink title={t("hist_kitchen")} to="Kitchen" />
      </View>
    </Panel>
  );
}

function RouteLink({ title, to }: { title: string; to: "Recap" | "QelOrder" | "Kitchen" }) {
  return <TextLink title={`${title} ›`} color={colors.blueDark} onPress={() => openRoute(to)} />;
}

const styles = StyleSheet.create({
  card: { gap: 8, paddingVertical: 0, paddingTop: 10, paddingHorizontal: 12 },
  columns: { flexDirection: "row", gap: 24, paddingHorizontal: 4 },
  whole: { flex: 1 },
  head: { flexDirection: "row", alignItems: "center", justifyContent: "space-between" },
  sum: { lineHeight: 34 },
  count: { lineHeight: 18 },
  waiting: { height: 52, justifyContent: "center" },
  list: { width: 232, minHeight: 80 },
  pairs: {
    flexDirection: "row",
    flexWrap: "wrap",
    justifyContent: "space-between",
    columnGap: 12,
  },
  method: { flexDirection: "row", justifyContent: "space-between", gap: 8, minHeight: 20 },
  // A row with a long name or amount takes the whole width.
  half: { flexGrow: 1, minWidth: "47%" },
  name: { flexShrink: 1 },
  links: {
    flexDirection: "row",
    justifyContent: "space-between",
    marginHorizontal: -12,
    paddingHorizontal: 12,
    borderTopWidth: 1,
    borderColor: colors.line,
  },
  wideLinks: { justifyContent: "flex-start", gap: 32, paddingHorizontal: 16 },
});

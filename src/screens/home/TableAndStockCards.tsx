/*
 * Draws two cards: a map of the tables with a count for each state, and a list of the dishes that
 * are running low. The `looks` table ties a table's state to its colours, icon and text, and both
 * the counts and the cells read it, so they can't disagree. Each card keeps its title and link
 * while its data are missing and leaves out just the figures.
 */
import { StyleSheet, View } from "react-native";
import type { Dashboard, DashboardTable, LowStockDish } from "../../shop/dashboard/loadDashboard";
import { AppText } from "../../ui/AppText";
import { Clock, UserRound } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { Panel } from "../../ui/Panel";
import { TextLink } from "../../ui/TextLink";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/**
 * The keys are the values of a table's `s`. A new state needs an entry here, and also a
 * `describeCount` call in `TableMapCard` to be counted.
 */
const looks = {
  busy: { ground: colors.paleRed, frame: colors.red, sign: UserRound, key: "unit_filled" },
  res: { ground: colors.paleAmber, frame: colors.amber, sign: Clock, key: "unit_res" },
  free: { ground: colors.paleGreen, frame: colors.green, sign: null, key: "unit_empty" },
} as const;

type TableMapCardProps = { data: Dashboard | null; onOpen: () => void };

export function TableMapCard({ data, onOpen }: TableMapCardProps) {
  const { t } = useLang();
  // While `data` is null there are no cells. The line of counts is hidden too, as it would
  // otherwise claim zero tables.
  const tables = data?.tables ?? [];
  // With two busy tables and one free one, the numbers are 2, 1 and 0: a state without tables is
  // still listed.
  const describeCount = (state: DashboardTable["s"]) =>
    `${tables.filter(({ s }) => s === state).length} ${t(looks[state].key)}`;
  return (
    <Panel
      title={t("dash_table_map")}
      right={<TextLink title={t("dash_view_layout")} color={colors.blueDark} onPress={onOpen} />}
      style={styles.card}
    >
      {data ? (
        <AppText size={15}>
          {joinTexts([describeCount("busy"), describeCount("free"), describeCount("res")])}
        </AppText>
      ) : null}
      <AppText size={13} color={colors.muted}>
        {t("dash_legend")}
      </AppText>
      <View style={styles.cells}>
        {tables.map((table) => (
          <TableCell key={table.id} {...table} />
        ))}
      </View>
    </Panel>
  );
}

function TableCell({ id, s }: DashboardTable) {
  const { t } = useLang();
  const wide = useIsWide();
  // `sign` is renamed with a capital because JSX takes a lowercase tag for a built-in element. It
  // is null for a free table, which gets no icon.
  const { ground, frame, sign: Sign, key } = looks[s];
  // Read out as one element. The label names the state, which is otherwise shown only by colour
  // and icon.
  return (
    <View
      accessible
      aria-label={`${id}, ${t(key)}`}
      style={[
        styles.cell,
        wide ? styles.cellWide : null,
        { backgroundColor: ground, borderColor: frame },
      ]}
    >
      <AppText weight="bold" size={15} numberOfLines={1}>
        {id}
      </AppText>
      {Sign ? <Sign size={14} color={frame} /> : null}
    </View>
  );
}

/**
 * `items` is undefined while there is no list, which hides the count. An empty list shows a count
 * of 0.
 */
type LowStockCardProps = { items: readonly LowStockDish[] | undefined; onOpen: () => void };

export function LowStockCard({ items, onOpen }: LowStockCardProps) {
  const { t } = useLang();
  return (
    <Panel
      title={t("dash_low_stock")}
      right={<TextLink title={t("dash_manage_stock")} color={colors.blueDark} onPress={onOpen} />}
      style={styles.card}
    >
      {items ? (
        <AppText size={15} color={colors.muted}>
          {`${items.length} ${t("dash_restock")}`}
        </AppText>
      ) : null}
      <View>
        {items?.map(({ id, name, left }) => (
          <View key={id} style={styles.row}>
            <AppText size={15} style={styles.name}>
              {name}
            </AppText>
            <AppText weight="semibold" size={15} color={colors.red}>
              {`${t("unit_left")} ${left}`}
            </AppText>
          </View>
        ))}
      </View>
    </Panel>
  );
}

const styles = StyleSheet.create({
  card: { flexGrow: 1 },
  cells: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  cell: {
    // Shows four tables in a row.
    flexBasis: "22%",
    height: 48,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: 4,
    borderRadius: radius.lg,
    borderWidth: 1,
  },
  cellWide: { flexBasis: 72, height: 56 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 36,
    paddingVertical: 6,
    borderTopWidth: 1,
    borderColor: colors.line,
  },
  name: { flex: 1 },
});

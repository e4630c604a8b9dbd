import { type ReactNode, useEffect } from "react";
import { StyleSheet, View } from "react-native";
import { refreshTillSettings } from "../../shop/orders/tillSettings";
import type { RecapData, SoldDishRow } from "../../shop/recap/loadRecap";
import type { RecapRow } from "../../shop/recap/recapRows";
import { chargeRows } from "../../shop/receipt/charges";
import { methodLabel } from "../../shop/sales/methodLabel";
import { AppText } from "../../ui/AppText";
import { MoneyText } from "../../ui/Money";
import { Panel } from "../../ui/Panel";
import { TextLink } from "../../ui/TextLink";
import { colors, rp, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { useTillSettings } from "../order/useOpenBillPart";

/**
 * The cards of the recap, for example with the sales by payment method, or with the expenses. The
 * last card has the long list of dishes.
 */
export function RecapCards({ recap }: { recap: RecapData }) {
  const { t } = useLang();
  const wide = useIsWide();
  const { service } = useTillSettings();
  useEffect(() => void refreshTillSettings(), []);
  const transactionsText = ({ trx }: RecapRow) => `(${trx} ${t("unit_trx")})`;
  const soldText = ({ qty }: SoldDishRow) => `${qty} ${t("rcp_sold")}`;

  const methods = (
    <List key="pay" title={t("rcp_pay")} empty={t("rcp_no_pay")}>
      {recap.byMethod.map((each) => (
        <Row
          key={each.nama}
          name={`${methodLabel(each.nama, t)} ${transactionsText(each)}`}
          amount={each.total}
        />
      ))}
    </List>
  );
  const custom = (
    <List key="custom" title={t("title_custom")} empty={t("emptyCustom")}>
      {recap.customMenu.map((each) => (
        <Row key={each.nama} name={each.nama} detail={soldText(each)} amount={each.total} />
      ))}
    </List>
  );
  const categories = (
    <List
      key="cat"
      title={t("rcp_cat")}
      empty={t("rcp_no_sales")}
      last={
        recap.trx > 0 ? (
          <>
            {chargeRows(recap, service).map(({ label, amount }) => (
              <Row key={label} name={label} amount={amount} />
            ))}
            <Row isSum name={t("c_total")} amount={recap.gross} />
          </>
        ) : null
      }
    >
      {recap.byCat.map((each) => (
        <Row
          key={each.nama}
          name={each.nama}
          detail={`${each.qty} ${t("hist_items")}`}
          amount={each.total}
        />
      ))}
    </List>
  );
  const modes = (
    <List key="mode" title={t("rcp_mode")} empty={t("rcp_no_sales")}>
      {recap.byMode.map((each) => (
        <Row key={each.nama} name={`${each.nama} ${transactionsText(each)}`} amount={each.total} />
      ))}
    </List>
  );
  const cashiers = (
    <List key="user" title={t("rcp_by_user")} empty={t("rcp_no_sales")}>
      {recap.byUser.map((each) => (
        <Row
          key={each.nama}
          name={each.nama}
          detail={`${each.trx} ${t("unit_trx")}`}
          amount={each.total}
        />
      ))}
    </List>
  );
  const promos = (
    <List
      key="promo"
      title={t("rcp_promo")}
      empty={t("rcp_no_promo")}
      last={
        <Row
          isLess
          name={t("rcp_promo_total")}
          amount={recap.promo.reduce((sum, { total }) => sum + total, 0)}
        />
      }
    >
      {recap.promo.map((each) => (
        <Row
          key={each.nama}
          isLess
          name={each.nama}
          detail={`${each.trx}x ${t("rcp_used")}`}
          amount={each.total}
        />
      ))}
    </List>
  );
  const cancelledCount = recap.cancelled.reduce((sum, { qty }) => sum + qty, 0);
  const cancelled = (
    <List key="cancel" title={`${t("rcp_cancel")} (${cancelledCount})`} empty={t("rcp_no_cancel")}>
      {recap.cancelled.map(({ nama, qty, alasan }) => (
        <Row key={`${nama} ${alasan}`} name={`${qty}x ${nama}`} detail={alasan} />
      ))}
    </List>
  );
  const expenses = (
    <List
      key="expense"
      title={t("rcp_expense")}
      last={
        <>
          {recap.pettyCash > 0 ? (
            <>
              <Row
                isLess
                name={t("expense.title")}
                amount={0 - (recap.expense - recap.pettyCash)}
              />
              <Row isLess name={t("title_petty")} amount={0 - recap.pettyCash} />
            </>
          ) : null}
          <Row isLess name={t("rcp_expense_total")} amount={0 - recap.expense} />
          <TextLink
            title={t("rcp_manage_expense")}
            color={colors.blueDark}
            onPress={() => openRoute("Expense")}
            style={styles.link}
          />
        </>
      }
    />
  );
  const dishRows = recap.byMenu.map((each) => (
    <Row key={each.nama} name={each.nama} detail={soldText(each)} amount={each.total} />
  ));
  const middle = Math.ceil(dishRows.length / 2);
  const dishes = (
    <List key="menu" title={t("rcp_menu")} empty={t("rcp_no_sales")}>
      {wide && middle > 0
        ? [
            <View key="columns" style={[styles.columns, styles.apart]}>
              <View style={styles.column}>{dishRows.slice(0, middle)}</View>
              <View style={styles.column}>{dishRows.slice(middle)}</View>
            </View>,
          ]
        : dishRows}
    </List>
  );

  if (!wide) {
    return [methods, custom, categories, modes, cashiers, promos, cancelled, expenses, dishes];
  }
  return (
    <>
      <View style={styles.columns}>
        <View style={styles.half}>{[methods, categories, custom]}</View>
        <View style={styles.half}>{[modes, cashiers, promos, cancelled, expenses]}</View>
      </View>
      {dishes}
    </>
  );
}

type ListProps = { title: string; empty?: string; last?: ReactNode; children?: ReactNode[] };

function List({ title, empty, last, children = [] }: ListProps) {
  return (
    <Panel title={title}>
      <View>
        {children.length > 0 || !empty ? (
          children
        ) : (
          <AppText size={15} color={colors.muted} style={styles.empty}>
            {empty}
          </AppText>
        )}
        {last}
      </View>
    </Panel>
  );
}

type RowProps = {
  name: string;
  detail?: string;
  amount?: number | string;
  isLess?: boolean;
  /** True if this row is the sum of the rows above it. */
  isSum?: boolean;
};

function Row({ name, detail, amount, isLess, isSum }: RowProps) {
  return (
    <View style={styles.row}>
      <AppText weight={isSum ? "bold" : "regular"} size={15} style={styles.name}>
        {name}
        {detail ? <AppText size={13} color={colors.muted}>{`  ${detail}`}</AppText> : null}
      </AppText>
      {amount === undefined ? null : (
        <MoneyText
          weight={isSum ? "bold" : "semibold"}
          size={15}
          color={isLess ? colors.red : colors.text}
          text={typeof amount === "string" ? amount : formatSigned(amount)}
        />
      )}
    </View>
  );
}

const formatSigned = (amount: number) => (amount < 0 ? `-${rp(-amount)}` : rp(amount));

const styles = StyleSheet.create({
  columns: { flexDirection: "row", gap: 12 },
  half: { flex: 1, gap: 12 },
  apart: { gap: 32 },
  column: { flex: 1 },
  empty: { lineHeight: 20 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 36,
    paddingVertical: 7,
    borderTopWidth: 1,
    borderColor: colors.line,
  },
  name: { flex: 1, lineHeight: 21 },
  link: { alignItems: "flex-start", marginBottom: -10 },
});

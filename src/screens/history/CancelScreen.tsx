import type { ReactNode } from "react";
import { StyleSheet } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { readText } from "../../base/reading";
import { AppText } from "../../ui/AppText";
import { EmptyState } from "../../ui/EmptyState";
import { Ban, FileX } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { Screen } from "../../ui/Screen";
import { colors, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { goBack, useRouteParams } from "../navigation";
import { useDishVoid } from "./useDishVoid";
import { useVoidReason } from "./useVoidReason";
import { VoidDishesForm } from "./VoidDishesForm";

/** Voids some dishes of a stored sale. */
export function CancelScreen() {
  const { orderId, table, cashier, soldAt } = useRouteParams<"Cancel">() ?? {};
  const salesNum = readText(orderId).trim();
  // When another sale is opened, the new key discards the dishes that were chosen for the last one.
  return (
    <CancelSale
      key={`${salesNum} ${soldAt}`}
      salesNum={salesNum}
      soldAt={soldAt}
      table={withoutDash(table)}
      cashier={withoutDash(cashier)}
    />
  );
}

/** The history passes "-" for a missing table or cashier. Returns an empty text for it. */
const withoutDash = (value: unknown) => readText(value).replace(/^-$/, "");

type CancelSaleProps = {
  salesNum: string;
  soldAt: number | undefined;
  table: string;
  cashier: string;
};

function CancelSale({ salesNum, soldAt, table, cashier }: CancelSaleProps) {
  const { t } = useLang();
  const wide = useIsWide();
  const voidReason = useVoidReason();
  const dishVoid = useDishVoid({ salesNum, soldAt }, voidReason.reason);

  const title = fillPlaceholders(t("cx_order_of"), { o: salesNum });
  const tableAndCashier = joinTexts([table, cashier], " - ");
  const renderPage = (sub: string, content: ReactNode) => (
    <Screen title={t("cx_title")} sub={sub} onBack={goBack}>
      {content}
    </Screen>
  );
  const titleOrEmpty = salesNum && title;
  if (!dishVoid.isLoaded) {
    return renderPage(
      titleOrEmpty,
      dishVoid.isUnreadable ? (
        <EmptyState icon={FileX} title={t("shift_db_error")} />
      ) : (
        <AppText size={15} color={colors.muted} style={styles.loading}>
          {t("cx_loading")}
        </AppText>
      ),
    );
  }
  // If the last dish was just voided, the form stays: the refund must still be paid out and the
  // receipt printed.
  if (dishVoid.sale?.status === "void" && !dishVoid.last) {
    return renderPage(title, <EmptyState icon={Ban} title={t("hist_st_void")} />);
  }
  if (!dishVoid.sale || (dishVoid.dishes.length === 0 && !dishVoid.last)) {
    const missingText = salesNum && fillPlaceholders(t("cx_order_missing"), { o: salesNum });
    return renderPage(
      titleOrEmpty,
      <EmptyState icon={FileX} title={t("cx_not_found")} text={missingText} />,
    );
  }

  return renderPage(
    wide ? joinTexts([title, tableAndCashier], " - ") : tableAndCashier || title,
    <VoidDishesForm
      salesNum={salesNum}
      table={table}
      cashier={cashier}
      title={title}
      place={tableAndCashier}
      order={dishVoid}
      why={voidReason}
    />,
  );
}

const styles = StyleSheet.create({
  loading: { padding: 24, textAlign: "center" },
});

import { StyleSheet } from "react-native";
import { toBillParams, toSplitBillParams } from "../../shop/orders/billParams";
import type { BillTotals } from "../../shop/orders/billTotals";
import { nextPartToPay, worthForVoucher } from "../../shop/orders/nextPartToPay";
import { toOrderFields } from "../../shop/orders/order";
import { LinkPanel, LinkRow } from "../../ui/LinkRow";
import { Panel } from "../../ui/Panel";
import { TextLink } from "../../ui/TextLink";
import { TotalRow } from "../../ui/TotalRow";
import { colors, useHasSideColumn } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { openMoveScreen } from "./openMoveScreen";
import { TotalRows } from "./TotalRows";
import type { OpenOrderState } from "./useOpenOrder";
import { VoucherPanel } from "./VoucherPanel";

type OrderTotalsPanelProps = OpenOrderState & { totals: BillTotals; onOngkir: () => void };

/**
 * The order's voucher and totals, with links to split the bill, to preview it, and to move dishes
 * or the whole order to another table.
 */
export function OrderTotalsPanel({ totals, onOngkir, ...openOrder }: OrderTotalsPanelProps) {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const { bill, change } = openOrder;
  const [, run] = useBusy();
  const { lines: items, voucher, ongkir } = bill;

  const getNextPart = () => nextPartToPay(bill);
  const goPromo = () =>
    run(async () => {
      const subtotal = await worthForVoucher(bill);
      const order = { ...toOrderFields(bill), ongkir, items };
      openRoute("PromotionList", { ...order, returnTo: "CartDetail", subtotal });
    });
  const goMove = (route: "MoveItems" | "MoveTable") =>
    run(() => openMoveScreen(route, openOrder, totals));
  return (
    <>
      <VoucherPanel
        voucher={voucher}
        ongkir={ongkir}
        totals={totals}
        onChoose={goPromo}
        onRemove={() => change((current) => ({ ...current, voucher: null }))}
      />
      <Panel>
        <TotalRows
          size={15}
          totals={totals}
          voucher={voucher}
          ongkirLink={
            <TextLink
              title={t(ongkir > 0 ? "editAction" : "fillAction")}
              color={colors.blueDark}
              onPress={onOngkir}
              style={styles.link}
            />
          }
        />
        {hasSideColumn ? null : (
          <TotalRow strong size={20} label={t("total")} amount={totals.total} />
        )}
      </Panel>
      <LinkPanel>
        <LinkRow
          title={t("splitBill")}
          onPress={() =>
            run(async () => openRoute("SplitBill", toSplitBillParams(...(await getNextPart()))))
          }
        />
        <LinkRow title={t("moveItems")} onPress={() => goMove("MoveItems")} />
        <LinkRow
          title={t("billPreview")}
          onPress={() =>
            run(async () => openRoute("BillPreview", toBillParams(...(await getNextPart()))))
          }
        />
        <LinkRow title={t("moveTable")} onPress={() => goMove("MoveTable")} />
      </LinkPanel>
    </>
  );
}

const styles = StyleSheet.create({
  // Makes the link's touch area large without making its row higher.
  link: { marginVertical: -12, alignItems: "flex-start", paddingLeft: 8 },
});

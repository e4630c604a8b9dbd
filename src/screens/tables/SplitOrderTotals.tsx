import { View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { SplitBillParams } from "../../shop/orders/params";
import type { PartShare } from "../../shop/payment/splitBill";
import { chargeLabel } from "../../shop/receipt/charges";
import { serviceLabel } from "../../shop/sales/billLabels";
import { FEES } from "../../shop/sales/guestsAndCharges";
import { joinTexts } from "../../ui/joinTexts";
import { TotalRow } from "../../ui/TotalRow";
import { rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useTillSettings } from "../order/useOpenBillPart";
import type { SplitBill } from "./useSplitBill";

type SplitChargeRowsProps = {
  /** The amounts to show: those of the whole order, or one bill's share of them. */
  of: Omit<PartShare, "amount">;
  /**
   * The whole order. It decides which rows are shown: a fee of the order is listed even if this
   * bill pays no part of it.
   */
  order: SplitBill["order"];
  voucher: SplitBillParams["voucher"];
  /** The tax that the prices contain. Only given for the whole order. */
  tax?: number;
  /** Avoids red text, which can't be read on a coloured ground. */
  isOnColour?: boolean;
};

/** Rows with the subtotal, the voucher, the fees and the rounding. */
export function SplitChargeRows({ of, order, voucher, tax, isOnColour }: SplitChargeRowsProps) {
  const { t } = useLang();
  const { service } = useTillSettings();
  const renderRow = (label: string, shared: number, amount: number) =>
    shared > 0 ? (
      <TotalRow key={label} size={14} label={label} amount={formatSigned(amount)} />
    ) : null;
  return (
    <>
      <TotalRow size={14} label={t("c_subtotal")} amount={of.subtotal} />
      {order.voucher > 0 ? (
        <TotalRow
          size={14}
          isLess={!isOnColour}
          label={joinTexts([t("rc_voucher"), voucher?.code], " ")}
          amount={`-${rp(of.voucher)}`}
        />
      ) : null}
      {FEES.map((name) =>
        renderRow(chargeLabel(t, name, serviceLabel(t, service)), order[name], of[name]),
      )}
      {renderRow(t("deliveryFee"), order.ongkir, of.ongkir)}
      {tax === undefined ? null : <TotalRow size={14} label={t("taxIncl")} amount={tax} />}
      {order.rounding !== 0 || of.rounding !== 0 || tax !== undefined ? (
        <TotalRow size={14} label={t("rounding")} amount={formatSigned(of.rounding)} />
      ) : null}
    </>
  );
}

function formatSigned(amount: number): string {
  return `${amount < 0 ? "-" : "+"}${rp(Math.abs(amount))}`;
}

type SplitOrderTotalsProps = Pick<SplitBill, "order" | "group"> &
  Pick<SplitChargeRowsProps, "voucher">;

/** Shows how the order's total is calculated, and how much of it is paid. */
export function SplitOrderTotals({ order, group, voucher }: SplitOrderTotalsProps) {
  const { t } = useLang();
  const { gross: subtotal, tax, total } = order;
  return (
    <View>
      <SplitChargeRows of={{ ...order, subtotal }} order={order} voucher={voucher} tax={tax} />
      <TotalRow strong size={14} label={t("total")} amount={total} />
      {group && group.visits.length > 0 ? (
        <TotalRow
          size={14}
          label={fillPlaceholders(t("sp_paid_legs"), { n: group.visits.length })}
          amount={`${rp(group.paidTotal)} / ${rp(group.grandTotal || total)}`}
        />
      ) : null}
    </View>
  );
}

import type { ReactNode } from "react";
import { View } from "react-native";
import type { BillTotals } from "../../shop/orders/billTotals";
import { chargeLabel } from "../../shop/receipt/charges";
import { serviceLabel } from "../../shop/sales/billLabels";
import { FEES } from "../../shop/sales/guestsAndCharges";
import { type AppliedVoucher, isOngkirVoucher } from "../../shop/vouchers/appliedVoucher";
import { AppText } from "../../ui/AppText";
import { TotalRow } from "../../ui/TotalRow";
import { colors, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useTillSettings } from "./useOpenBillPart";

type TotalRowsProps = {
  totals: BillTotals;
  voucher: AppliedVoucher | null;
  onRemoveVoucher?: () => void;
  /** Why a voucher was refused or removed; empty or undefined if there is nothing to say. */
  voucherMessage?: string;
  /** A link that changes the delivery fee. */
  ongkirLink?: ReactNode;
  size?: number;
  /**
   * "detail" shows all rows. So does "cart", which also says if the voucher is for the delivery
   * fee. "summary" leaves out voided dishes, the net subtotal, and a voucher without effect.
   */
  look?: "cart" | "detail" | "summary";
};

/**
 * The rows between a bill's dishes and its total: discounts, voucher, taxes and fees. The caller
 * shows the total itself.
 */
export function TotalRows(props: TotalRowsProps) {
  const { totals, voucher, onRemoveVoucher, voucherMessage, ongkirLink } = props;
  const { size = 14, look = "detail" } = props;
  const isSummary = look === "summary";
  const { t } = useLang();
  const { service } = useTillSettings();
  const formatDiscount = (amount: number) => `-${rp(amount)}`;
  const isForDelivery =
    voucher !== null && isOngkirVoucher(voucher) && totals.ongkirNet + totals.ongkirCut > 0;
  const voucherRow = (amount: number, suffix = "") =>
    voucher ? (
      <TotalRow
        isLess
        size={size}
        label={`${t("ok_voucher")} ${voucher.code}${suffix}`}
        amount={formatDiscount(amount)}
        onRemove={
          onRemoveVoucher && {
            label: `${t("promo_remove")} ${voucher.code}`,
            press: onRemoveVoucher,
          }
        }
      />
    ) : null;

  return (
    <View>
      <TotalRow size={size} label={t("subtotalGross")} amount={totals.subtotalGross} />
      {totals.discountTotal > 0 ? (
        <TotalRow
          isLess
          size={size}
          label={t(isSummary ? "discount" : "itemDiscount")}
          amount={formatDiscount(totals.discountTotal)}
        />
      ) : null}
      {voucherMessage ? (
        <AppText size={size} color={colors.red}>
          {voucherMessage}
        </AppText>
      ) : null}
      {isForDelivery || (isSummary && totals.voucherAmt === 0)
        ? null
        : voucherRow(totals.voucherAmt)}
      {totals.voidedCount > 0 && !isSummary ? (
        <TotalRow
          size={size}
          label={t("voidRow")}
          amount={`${totals.voidedCount} ${t("voidNotCounted")}`}
        />
      ) : null}
      {isSummary ? null : (
        <TotalRow strong size={size} label={t("subtotalNet")} amount={totals.subtotal} />
      )}
      <TotalRow size={size} label={t("taxIncl")} amount={totals.taxIncl} />
      {FEES.map((name) =>
        totals[name] > 0 ? (
          <TotalRow
            key={name}
            size={size}
            label={chargeLabel(t, name, serviceLabel(t, service))}
            amount={totals[name]}
          />
        ) : null,
      )}
      <TotalRow
        size={size}
        label={t("deliveryFee")}
        // The voucher for the delivery fee has its own row below. So this row shows the full fee.
        amount={totals.ongkirNet + (isForDelivery ? totals.ongkirCut : 0)}
        link={ongkirLink}
      />
      {isForDelivery ? voucherRow(totals.ongkirCut, look === "cart" ? " (ongkir)" : "") : null}
      <TotalRow size={size} label={t("rounding")} amount={totals.rounding} />
    </View>
  );
}

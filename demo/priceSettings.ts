import { type TotalsResult, totals } from "../src/shop/sales/totals";
import type { createPosConfig } from "./posConfig";

/**
 * Makes a branch's settings for tax, charges and receipts, as the backend sends them to the app.
 */
export function createPriceSettings(currency: "IDR" | "AUD") {
  const isRupiah = currency === "IDR";
  return {
    currency,
    enableTax: true,
    taxPercentage: isRupiah ? 11 : 10,
    enablePackagingFee: isRupiah,
    packagingFeeAmount: isRupiah ? 2000 : 0,
    enableServiceCharge: isRupiah,
    serviceChargeType: "PERCENT",
    serviceChargePercent: isRupiah ? 5 : 0,
    serviceChargeFixedAmount: 0,
    receiptShowTax: true,
    receiptShowFooter: true,
    receiptShowQris: isRupiah,
    receiptFooterText: isRupiah
      ? "Terima kasih, sampai jumpa lagi.\nWi-Fi: lembayung / kopienak"
      : "Thank you, see you soon.\nWi-Fi: lembayung / goodcoffee",
  };
}

type BranchPricing = {
  priceSettings: ReturnType<typeof createPriceSettings>;
  posConfig: ReturnType<typeof createPosConfig>;
};

/** The totals for dishes worth `gross`, with the branch's tax, service charge and rounding. */
export function calculateBillTotals(
  gross: number,
  { priceSettings, posConfig }: BranchPricing,
): TotalsResult {
  return totals({
    gross,
    taxRate: priceSettings.taxPercentage,
    serviceEnabled: priceSettings.enableServiceCharge,
    serviceRate: priceSettings.serviceChargePercent,
    roundStep: posConfig.roundingStep ?? 1,
  });
}

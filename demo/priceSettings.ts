import { type TotalsResult, totals } from "../src/shop/sales/totals";
import type { createPosConfig } from "./posConfig";

/** What a branch adds to its prices and prints on its receipts, as the app is told of it. */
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

type Prices = {
  priceSettings: ReturnType<typeof createPriceSettings>;
  posConfig: ReturnType<typeof createPosConfig>;
};

/** What guests pay in the branch for things of these prices. */
export function billOf(gross: number, { priceSettings, posConfig }: Prices): TotalsResult {
  return totals({
    gross,
    taxRate: priceSettings.taxPercentage,
    serviceEnabled: priceSettings.enableServiceCharge,
    serviceRate: priceSettings.serviceChargePercent,
    roundStep: posConfig.roundingStep ?? 1,
  });
}

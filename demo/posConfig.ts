/** Makes the till settings of a branch, as the backend sends them to the app. */
export function createPosConfig(currency: "IDR" | "AUD", { posPayImmediately = false } = {}) {
  // Each call builds new nested objects. That matters because the payment requirements are
  // switched by changing them in place: branches that shared one object would change together.
  // Amounts are in whole units of the currency, so the lowest delivery fee is 10,000 rupiah or 6
  // dollars. A `roundingStep` of null means that there is no coarser step, and
  // `calculateBillTotals` then uses 1.
  const isRupiah = currency === "IDR";
  return {
    stock: { alertEnabled: true, defaultLowStockThreshold: 5 },
    timer: { defaultLimitMin: 90, warnBeforeMin: 10 },
    posBehaviorSettings: {
      posPayImmediately,
      requireTableNumberForDineIn: false,
      posCustomItems: true,
      posEditOrder: true,
      requirePinForPayment: false,
      trackStock: true,
      allowSellEmpty: false,
      autoPrintOnPaymentConfirm: false,
      orderVouchers: { posDiscountsEnabled: true, customerVouchersEnabled: true },
    },
    memberLookupEnabled: true,
    paymentMethods: {
      payAtCashierEnabled: true,
      manualTransferEnabled: true,
      qrisEnabled: isRupiah,
      codEnabled: true,
      gpayEnabled: isRupiah,
    },
    requirePaymentProof: false,
    deliveryFee: isRupiah
      ? { base: 10_000, perKm: 2500, min: 10_000, max: 40_000 }
      : { base: 6, perKm: 1, min: 6, max: 20 },
    roundingStep: isRupiah ? 100 : null,
    workforce: { requirePinForPos: false, requireCashRegisterForPos: false },
    printDestinations: [
      { id: 1, name: isRupiah ? "Kasir" : "Counter", role: "receipt", copies: 1, selected: true },
      { id: 2, name: isRupiah ? "Dapur" : "Kitchen", role: "kitchen", copies: 1, selected: true },
    ],
  };
}

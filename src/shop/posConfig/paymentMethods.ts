import { findYesNo, readRecord } from "../../base/reading";

/** The payment methods that the merchant has switched on for the terminal. */
export type PaymentMethodFlags = {
  payAtCashierEnabled: boolean;
  manualTransferEnabled: boolean;
  qrisEnabled: boolean;
  codEnabled: boolean;
  gpayEnabled: boolean;
};

export const PAYMENT_METHODS_DEFAULT: Readonly<PaymentMethodFlags> = {
  payAtCashierEnabled: true,
  manualTransferEnabled: true,
  qrisEnabled: true,
  codEnabled: true,
  gpayEnabled: true,
};

/** The names that backends use for each switch. */
const FLAG_NAMES: Readonly<Record<keyof PaymentMethodFlags, readonly string[]>> = {
  payAtCashierEnabled: [
    "payAtCashierEnabled",
    "pay_at_cashier_enabled",
    "payAtCashier",
    "pay_at_cashier",
  ],
  manualTransferEnabled: [
    "manualTransferEnabled",
    "manual_transfer_enabled",
    "manualTransfer",
    "manual_transfer",
  ],
  qrisEnabled: ["qrisEnabled", "qris_enabled", "qris", "enableQris", "enable_qris"],
  codEnabled: ["codEnabled", "cod_enabled", "cod", "cashOnDelivery", "cash_on_delivery"],
  gpayEnabled: ["gpayEnabled", "gpay_enabled", "gpay", "goPayEnabled", "gopay_enabled", "gopay"],
};

const SECTION_NAMES = [
  "pos",
  "posBehavior",
  "posBehaviorSettings",
  "pos_behavior",
  "pb",
  "paymentSettings",
  "payment_settings",
  "payment",
  "settings",
] as const;

/**
 * Reads the payment methods from the terminal's settings, as the backend sent them or as they are
 * stored. A method is switched on unless the settings clearly say no.
 */
export function parsePaymentMethods(config: unknown): PaymentMethodFlags {
  const source = readRecord(config);
  const sections = SECTION_NAMES.map((name) => readRecord(source[name]));
  const places = [
    source.paymentSettings,
    source.payment_settings,
    ...[source, ...sections].flatMap((section) => [
      section.paymentMethods,
      section.payment_methods,
      section,
    ]),
  ];
  const isOn = (flag: keyof PaymentMethodFlags) =>
    findYesNo(places, FLAG_NAMES[flag]) ?? PAYMENT_METHODS_DEFAULT[flag];
  return {
    payAtCashierEnabled: isOn("payAtCashierEnabled"),
    manualTransferEnabled: isOn("manualTransferEnabled"),
    qrisEnabled: isOn("qrisEnabled"),
    codEnabled: isOn("codEnabled"),
    gpayEnabled: isOn("gpayEnabled"),
  };
}

/** Removes QRIS from the wallets if it is switched off. */
export function filterOnlineWallets<Wallet extends { id: string }>(
  wallets: Wallet[],
  flags?: PaymentMethodFlags,
): Wallet[] {
  return flags?.qrisEnabled === false ? wallets.filter(({ id }) => id !== "qris") : wallets;
}

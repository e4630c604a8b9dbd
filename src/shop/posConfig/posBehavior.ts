/** Reads the switches in the terminal's behaviour settings. Backends use several names for them. */

import {
  firstNonNull,
  isRecord,
  type JsonRecord,
  readRecord,
  readText,
  readYesNo,
} from "../../base/reading";

/**
 * Reads a switch as yes or no. Returns `otherwise` if the value is neither, such as the number 2.
 */
export function readSwitch(value: unknown, otherwise: boolean): boolean {
  return readYesNo(readText(value)) ?? otherwise;
}

export type PosFlags = {
  /** The cashier's order panel leads directly to the payment, not to the cart first. */
  payImmediately: boolean;
  /** A dine-in order needs a table number. */
  requireTable: boolean;
  customItems: boolean;
  /** Stored orders can be changed. */
  editOrder: boolean;
};

/**
 * Reads the switches from the terminal's settings, as the backend sent them or as they are stored.
 * The first name that has a value decides, even if that value is neither yes nor no.
 */
export function parsePosFlags(config: unknown): PosFlags {
  const source = readRecord(config);
  const nested = readRecord(firstNonNull(source, "posBehavior", "pos_behavior", "settings"));
  const read = (otherwise: boolean, ...names: string[]) =>
    readSwitch(firstNonNull(source, ...names) ?? firstNonNull(nested, ...names), otherwise);
  return {
    payImmediately: read(
      false,
      "posPayImmediately",
      "pos_pay_immediately",
      "payImmediately",
      "pay_immediately",
    ),
    requireTable: read(
      false,
      "requireTableNumberForDineIn",
      "require_table_number_for_dine_in",
      "requireTable",
      "require_table",
    ),
    customItems: read(true, "posCustomItems", "pos_custom_items", "customItems", "custom_items"),
    editOrder: read(true, "posEditOrder", "pos_edit_order", "editOrder", "edit_order"),
  };
}

/** The tabs of the payment screen: cash, cards, wallets, member deposit, others. */
const TABS = ["tunai", "nontunai", "online", "member", "lainnya"] as const;

export type PaymentTab = (typeof TABS)[number];

/** Whether each tab is shown. A missing tab is shown. */
export type PaymentTabs = Partial<Record<PaymentTab, boolean>>;

export function parsePayTabs(behavior: unknown): PaymentTabs {
  const section = readRecord(behavior);
  const tabSettings = readRecord(
    firstNonNull(section, "paymentTabs", "payTabs", "enabledPaymentTabs"),
  );
  const tabs: PaymentTabs = {};
  for (const tab of TABS) {
    const ownName = `show${tab.charAt(0).toUpperCase()}${tab.slice(1)}Tab`;
    const value =
      tabSettings[tab] ??
      firstNonNull(section, ownName, `paymentTab_${tab}`, `payTab_${tab}`) ??
      null;
    if (value !== null) tabs[tab] = readSwitch(value, true);
  }
  return tabs;
}

export type PromoGate = { posDiscountsEnabled: boolean; customerVouchersEnabled: boolean };

/**
 * Reads whether the payment screen accepts vouchers (`posDiscountsEnabled`). The app doesn't use
 * `customerVouchersEnabled`. If the settings have a section for vouchers, only that section counts.
 */
export function parsePromoGate(behavior: unknown): PromoGate {
  const settings = readRecord(behavior);
  const vouchers = firstNonNull(settings, "orderVouchers", "promo", "vouchers");
  const [discounts, customerVouchers] = isRecord(vouchers)
    ? [
        firstNonNull(vouchers, "posDiscountsEnabled", "posEnabled"),
        firstNonNull(vouchers, "customerVouchersEnabled", "customerEnabled"),
      ]
    : [
        firstNonNull(settings, "posDiscountsEnabled", "posDiscounts", "discountsEnabled"),
        firstNonNull(settings, "customerVouchersEnabled", "customerVouchers"),
      ];
  return {
    posDiscountsEnabled: readSwitch(discounts, true),
    customerVouchersEnabled: readSwitch(customerVouchers, false),
  };
}

/** Whether the receipt is printed automatically when a sale is paid. */
export function parseAutoPrint(behavior: JsonRecord): boolean {
  const names = ["autoPrint", "autoPrintOnPaymentConfirm", "autoPrintOnOrderCreated"];
  return readSwitch(firstNonNull(behavior, ...names), false);
}

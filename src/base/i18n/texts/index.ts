import { billSplitTexts } from "./billSplit";
import { cardAndQrisTexts } from "./cardAndQris";
import { cashierTexts } from "./cashier";
import { catalogueTexts } from "./catalogue";
import { commonTexts } from "./common";
import { databaseTexts } from "./database";
import { displaysTexts } from "./displays";
import { expensesTexts } from "./expenses";
import { historyTexts } from "./history";
import { installTexts } from "./install";
import { membersTexts } from "./members";
import { navigationTexts } from "./navigation";
import { onlineOrdersTexts } from "./onlineOrders";
import { paymentTexts } from "./payment";
import { printersTexts } from "./printers";
import { receiptsTexts } from "./receipts";
import { scanTexts } from "./scan";
import { settingsTexts } from "./settings";
import { shiftsTexts } from "./shifts";
import { signInTexts } from "./signIn";
import { syncTexts } from "./sync";
import { tablesTexts } from "./tables";
import { vouchersTexts } from "./vouchers";

export type TextEntry = { readonly id: string; readonly en: string };

/**
 * The app's texts in Indonesian and English, in one table for each part of the app. Some are the
 * same in both languages on purpose. The tables stay separate, because joining them would slow down
 * the start.
 */
export const textTables = [
  billSplitTexts,
  cardAndQrisTexts,
  cashierTexts,
  catalogueTexts,
  commonTexts,
  databaseTexts,
  displaysTexts,
  expensesTexts,
  historyTexts,
  installTexts,
  membersTexts,
  navigationTexts,
  onlineOrdersTexts,
  paymentTexts,
  printersTexts,
  receiptsTexts,
  scanTexts,
  settingsTexts,
  shiftsTexts,
  signInTexts,
  syncTexts,
  tablesTexts,
  vouchersTexts,
] as const;

type KeyOf<Table> = Table extends unknown ? keyof Table : never;
export type TextKey = KeyOf<(typeof textTables)[number]>;

export function findTextEntry(key: string): TextEntry | undefined {
  const table: Readonly<Record<string, TextEntry>> | undefined = textTables.find((each) =>
    Object.hasOwn(each, key),
  );
  return table?.[key];
}

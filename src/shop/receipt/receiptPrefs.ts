/** What the merchant wants on its receipts. The backend sends these settings. */

import type { Statements } from "../../base/db/database";
import { readMerchantSetting, saveMerchantSetting } from "../../base/db/merchantSettings";
import { type JsonRecord, readText } from "../../base/reading";

const MAX_FOOTER_LENGTH = 500;

/**
 * Stores the receipt settings from the merchant's record. A missing field leaves the stored setting
 * as it is. Null is a value: it switches the setting off.
 */
export async function persistReceiptPrefs(
  merchant: JsonRecord,
  run: Statements["run"],
): Promise<void> {
  const save = async (name: string, field: string, format: (choice: unknown) => string) => {
    if (!(field in merchant)) return;
    await saveMerchantSetting("Receipt", name, format(merchant[field]), "1", { run });
  };
  const toFlag = (choice: unknown) => (choice === true ? "1" : "0");
  await save("ShowTax", "receiptShowTax", toFlag);
  await save("ShowFooter", "receiptShowFooter", toFlag);
  await save("ShowQris", "receiptShowQris", toFlag);
  await save("FooterText", "receiptFooterText", (text) =>
    readText(text).slice(0, MAX_FOOTER_LENGTH),
  );
}

export type ReceiptPrefs = {
  showTax: boolean;
  showFooter: boolean;
  showQris: boolean;
  footerText: string;
};

export const RECEIPT_PREFS_DEFAULT: Readonly<ReceiptPrefs> = {
  showTax: true,
  showFooter: true,
  showQris: true,
  footerText: "",
};

/**
 * The merchant's receipt settings. The default counts for each one that isn't stored or can't be
 * read.
 */
export async function getReceiptPrefs(): Promise<ReceiptPrefs> {
  const read = async (name: string) => (await readMerchantSetting("Receipt", name))?.value1;
  const isShown = async (name: string) => readText(await read(name)).trim() !== "0";
  const [showTax, showFooter, showQris, footerText] = await Promise.all([
    isShown("ShowTax"),
    isShown("ShowFooter"),
    isShown("ShowQris"),
    read("FooterText"),
  ]);
  return { showTax, showFooter, showQris, footerText: readText(footerText) };
}

/**
 * Loads the accounts on which expenses and petty cash are booked. The merchant's accounts can be in
 * the database, in a setting, or only in the backend. If there are none, the built-in ones are
 * used.
 */

import { ApiPath } from "../../backend/api/apiPath";
import { pullList } from "../../backend/api/pullList";
import { initDb, query } from "../../base/db/database";
import { readMerchantSetting } from "../../base/db/merchantSettings";
import { parseJson, readList, readText } from "../../base/reading";
import { getJSON, setJSON } from "../../base/store";

const CACHE_KEY = "tamboru.expense.coa";

export const DEFAULT_EXPENSE_ACCOUNTS = [
  "Operational",
  "Ingredients",
  "Payroll",
  "Utilities",
  "Rent",
  "Other",
];

export const DEFAULT_PETTY_CASH_ACCOUNTS = [
  "Operasional",
  "Bahan Baku",
  "Gaji",
  "Utilitas",
  "Kas Kecil",
  "Lainnya",
];

type Source = () => Promise<string[]>;

/**
 * Called only if the backend has to be asked for the accounts. Gets the last known ones, or else
 * the built-in ones, to show them until the backend answers.
 */
type ShowAccounts = (accounts: string[]) => void;

export function loadExpenseAccounts(show?: ShowAccounts): Promise<string[]> {
  const readMerchantAccounts = async () =>
    toUniqueNames((await readSetting()).filter((each) => isText(each)));
  return loadAccounts(
    () => readFromDatabase(),
    [readMerchantAccounts, readCache],
    DEFAULT_EXPENSE_ACCOUNTS,
    show,
  );
}

export function loadPettyCashAccounts(show?: ShowAccounts): Promise<string[]> {
  /** Returns the setting as it is, or no accounts if an entry isn't a text. */
  const readMerchantAccounts = async () => {
    const setting = await readSetting();
    return setting.every(isText) ? setting : [];
  };
  return loadAccounts(
    readMerchantAccounts,
    [readCache, () => readFromDatabase(true)],
    DEFAULT_PETTY_CASH_ACCOUNTS,
    show,
  );
}

/**
 * Returns the accounts of `certain`, if it has any. If not, calls `show` with those of `known`, or
 * else with `builtIn`. Then returns the backend's accounts, or the shown ones if the backend sends
 * none.
 */
async function loadAccounts(
  certain: Source,
  known: readonly Source[],
  builtIn: string[],
  show: ShowAccounts = () => {},
): Promise<string[]> {
  const names = await readFirstNonEmpty([certain], []);
  if (names.length > 0) return names;
  const last = await readFirstNonEmpty(known, builtIn);
  show(last);
  return readFirstNonEmpty([fetchFromBackend], last);
}

async function readFirstNonEmpty(sources: readonly Source[], builtIn: string[]): Promise<string[]> {
  for (const read of sources) {
    const names = await read().catch(() => []);
    if (names.length > 0) return names;
  }
  return builtIn;
}

/**
 * Loads the accounts from the database. The app's built-in ones are left out as soon as the backend
 * has sent some, or if `isMerchantsOnly` is true.
 */
async function readFromDatabase(isMerchantsOnly = false): Promise<string[]> {
  await initDb();
  const rows = await query(
    `SELECT coaName FROM ms_coa
     WHERE flagActive = 1 AND (coaType IN ('expense', 'out') OR coaType IS NULL)
       AND (syncDate IS NOT NULL
         OR NOT (? OR EXISTS (SELECT 1 FROM ms_coa WHERE syncDate IS NOT NULL)))
     ORDER BY rowid`,
    [Number(isMerchantsOnly)],
  );
  return toUniqueNames(rows.map(({ coaName }) => coaName));
}

async function fetchFromBackend(): Promise<string[]> {
  const list = await pullList({ path: ApiPath.pullExpenseCoa, keys: ["coaId", "coaName", "name"] });
  const active = (list?.rows ?? []).filter(({ flagActive }) => Number(flagActive ?? 1) !== 0);
  // If the backend's list is incomplete, the accounts that were known before are kept.
  const known = list && !list.isWhole ? await readCache() : [];
  const names = toUniqueNames([...active.map(({ coaName, name }) => coaName ?? name), ...known]);
  if (names.length > 0) await setJSON(CACHE_KEY, names);
  return names;
}

async function readSetting(): Promise<unknown[]> {
  const setting = await readMerchantSetting("expense", "coa_list");
  return readList(parseJson(setting?.value1 ?? ""));
}

async function readCache(): Promise<string[]> {
  return readList(await getJSON<unknown>(CACHE_KEY)).filter(isText);
}

const isText = (value: unknown): value is string => typeof value === "string";

/** The names without duplicates and empty ones. */
function toUniqueNames(values: readonly unknown[]): string[] {
  return [...new Set(values.map((value) => readText(value).trim()))].filter(Boolean);
}

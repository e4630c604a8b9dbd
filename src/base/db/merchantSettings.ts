import { getDb, initDb, query, queryFirst, type Statements } from "./database";

type MerchantSetting = Record<"value1" | "value2", string | null>;

/**
 * Reads a stored setting of the merchant. Returns null if there is none, or if the database can't
 * be read.
 */
export async function readMerchantSetting(
  key1: string,
  key2: string,
): Promise<MerchantSetting | null> {
  try {
    await initDb();
    return await queryFirst<MerchantSetting>(
      "SELECT value1, value2 FROM ms_setting WHERE key1 = ? AND key2 = ?",
      [key1, key2],
    );
  } catch {
    return null;
  }
}

/**
 * Stores a setting that the backend has sent. If `value2` is missing or null, an already stored
 * `value2` isn't changed.
 */
export async function saveMerchantSetting(
  key1: string,
  key2: string,
  value1: string,
  value2?: string | null,
  on: Pick<Statements, "run"> = getDb(),
): Promise<void> {
  const updateValue2 = typeof value2 === "string" ? ", value2 = excluded.value2" : "";
  await on.run(
    `INSERT INTO ms_setting (key1, key2, value1, value2, syncDate) VALUES (?, ?, ?, ?, ?)
     ON CONFLICT(key1, key2) DO UPDATE SET
       value1 = excluded.value1, syncDate = excluded.syncDate${updateValue2}`,
    [key1, key2, value1, value2 === undefined ? "" : value2, new Date().toISOString()],
  );
}

/** Stores a setting that was made on this device. A stored `value2` isn't changed. */
export async function saveOwnSetting(
  key1: string,
  key2: string,
  value1: string,
  on: Pick<Statements, "run"> = getDb(),
): Promise<void> {
  await on.run(
    `INSERT INTO ms_setting (key1, key2, value1) VALUES (?, ?, ?)
     ON CONFLICT(key1, key2) DO UPDATE SET value1 = excluded.value1, syncDate = NULL`,
    [key1, key2, value1],
  );
}

export type RoundingSetting = { mode: string; nearest: number; step: number };

/**
 * Reads the merchant's rounding settings, to show them to the user. For bills, use `getRoundStep`:
 * the terminal may have a step of its own.
 */
export async function getRoundingSetting(): Promise<RoundingSetting> {
  const setting: RoundingSetting = { mode: "", nearest: 0, step: 100 };
  for (const { name, value } of await loadRoundingRows()) {
    const number = Number(value);
    switch (name) {
      case "mode":
        setting.mode = value;
        break;
      case "nearest value":
      case "nearestvalue":
      case "nearest":
        if (Number.isFinite(number) && number >= 0) setting.nearest = number;
        break;
      case "step":
        if (Number.isFinite(number) && number > 0) setting.step = Math.round(number);
        break;
    }
  }
  return setting;
}

/** Loads all stored rounding settings; an empty list if the database can't be read. */
export async function loadRoundingRows(): Promise<{ name: string; value: string }[]> {
  try {
    await initDb();
    const rows = await query<{ key1: string; key2: string; value1: string | null }>(
      "SELECT key1, key2, value1 FROM ms_setting WHERE key1 LIKE 'Rounding%' LIMIT 20",
    );
    return rows.map(({ key1, key2, value1 }) => ({
      name: roundingNameOf(key1, key2),
      value: (value1 ?? "").trim(),
    }));
  } catch {
    return [];
  }
}

/** The name of a rounding setting: its second key, or what follows "Rounding " in its first key. */
function roundingNameOf(key1: string | null, key2: string | null): string {
  const first = (key1 ?? "").trim().toLowerCase();
  return first === "rounding"
    ? (key2 ?? "").trim().toLowerCase()
    : first.replace(/^rounding\s+/, "");
}

/**
 * `code`: empty if no known currency is stored, or if the database can't be read. The caller then
 * has to choose one.
 */
type StoredBranchCurrency = { code: "IDR" | "AUD" | ""; locale: string };

let hasWarnedOfCurrency = false;

/** Reads the stored currency of the branch, without a default. */
export async function getBranchCurrency(): Promise<StoredBranchCurrency> {
  const setting = await readMerchantSetting("Branch", "Currency");
  const locale = (setting?.value2 ?? "").trim();
  const code = (setting?.value1 ?? "").trim().toUpperCase();
  if (code === "IDR" || code === "AUD") return { code, locale };
  if (code !== "" && !hasWarnedOfCurrency) {
    hasWarnedOfCurrency = true;
    console.warn(`[currency] unknown Branch/Currency value1 "${setting?.value1}", fallback IDR`);
  }
  return { code: "", locale };
}

import { query, type Statements } from "../../base/db/database";
import { saveMerchantSetting } from "../../base/db/merchantSettings";

/**
 * Marks for what was done once in this database. Each is stored as a setting with these two keys.
 */
const MARKS = {
  /** The demo data. "0": their writing has begun. "1": they are complete. */
  demo: ["seed", "local"],
  /** The device was connected to a merchant. It gets no demo data any more. */
  merchant: ["seed", "merchant"],
  /** The demo data of older app versions were deleted. */
  purge: ["seed", "purge"],
  /** No PIN is left in the user table. */
  pins: ["Security", "PinMigrationV1"],
} as const;

type SeedMark = keyof typeof MARKS;

export async function loadSeedMarks(): Promise<Partial<Record<SeedMark, string | null>>> {
  const rows = await query<{ key1: string; key2: string; value1: string | null }>(
    "SELECT key1, key2, value1 FROM ms_setting WHERE key1 IN ('seed', 'Security')",
  );
  const marks = Object.entries(MARKS).flatMap(([mark, [key1, key2]]) => {
    const row = rows.find((each) => each.key1 === key1 && each.key2 === key2);
    return row ? [[mark, row.value1]] : [];
  });
  return Object.fromEntries(marks);
}

/** Sets a mark. `on`: the transaction's handle, if this is part of a transaction. */
export async function setSeedMark(mark: SeedMark, on?: Pick<Statements, "run">): Promise<void> {
  const [key1, key2] = MARKS[mark];
  await saveMerchantSetting(key1, key2, "1", undefined, on);
}

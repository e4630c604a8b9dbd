import { enqueueSync } from "../../backend/outbox/outbox";
import { readRecord } from "../../base/reading";
import { getJSON, updateJSON } from "../../base/store";
import type { TableRow } from "./tableRows";

/**
 * The storage key for the tables whose order staff have put on hold. The mark is only shown, and
 * changes nothing else.
 */
const ON_HOLD_KEY = "tamboru.tables.held";

export async function loadTablesOnHold(): Promise<ReadonlySet<string>> {
  const held = readRecord(await getJSON<unknown>(ON_HOLD_KEY, {}));
  return new Set(Object.keys(held).filter((id) => held[id] === true));
}

export async function toggleHold({ id, number }: Pick<TableRow, "id" | "number">): Promise<void> {
  let held = false;
  await updateJSON<unknown>(ON_HOLD_KEY, {}, (stored) => {
    const all = readRecord(stored);
    held = all[id] !== true;
    return { ...all, [id]: held };
  });
  const fields = { table: number, held, at: new Date().toISOString() };
  enqueueSync("other", { op: "order-hold-toggle", ...fields });
}

/** Removes the mark "on hold" from these tables. Call it when their guests have left. */
export async function endHolds(tables: readonly Pick<TableRow, "id">[]): Promise<void> {
  const held = await loadTablesOnHold();
  const ended = tables.filter(({ id }) => held.has(id)).map(({ id }) => [id, false]);
  if (ended.length === 0) return;
  await updateJSON<unknown>(ON_HOLD_KEY, {}, (stored) => ({
    ...readRecord(stored),
    ...Object.fromEntries(ended),
  }));
}

import { readRecord } from "../../base/reading";
import { getJSON, updateJSON } from "../../base/store";
import type { TableRow } from "./tableRows";
import { queueTableOp } from "./tableState";

/** Tables whose order waits for something, by id. It is a mark for people, and changes nothing else. */
const HELD_KEY = "tamboru.tables.held";

export async function readHeldTables(): Promise<ReadonlySet<string>> {
  const held = readRecord(await getJSON<unknown>(HELD_KEY, {}));
  return new Set(Object.keys(held).filter((id) => held[id] === true));
}

export async function toggleHeld({ id, number }: Pick<TableRow, "id" | "number">): Promise<void> {
  let held = false;
  await updateJSON<unknown>(HELD_KEY, {}, (stored) => {
    const all = readRecord(stored);
    held = all[id] !== true;
    return { ...all, [id]: held };
  });
  queueTableOp("order-hold-toggle", { table: number, held });
}

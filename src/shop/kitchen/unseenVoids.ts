import { getClockLead } from "../../backend/api/backendClock";
import { isOfBranch } from "../../base/db/branchRows";
import { parseJson, readList } from "../../base/reading";
import { createStoredValue } from "../../base/storedValue";
import { getBranchId } from "../../session/binding";
import { isOverEightHoursOld } from "./ticketAge";
import { addVoid, type VoidedDishes } from "./voidedDishes";

type UnseenVoid = VoidedDishes & { branchId: string; at: string; clockLead?: number | undefined };

/**
 * Voided dishes that the cook hasn't confirmed yet. They are stored, because the printed ticket
 * still lists them after a restart.
 */
const unseenVoids = createStoredValue<readonly UnseenVoid[]>({
  key: "tamboru.kitchen.voids",
  initial: [],
  parse: (text) => readList(parseJson(text)) as UnseenVoid[],
  format: (voids) => JSON.stringify(voids),
});

export const listUnseenVoids = (): readonly VoidedDishes[] =>
  unseenVoids.get().filter((each) => isOfBranch(each, getBranchId()));

export function storeUnseenVoid(voidedDishes: VoidedDishes): void {
  const at = new Date().toISOString();
  const entry = { ...voidedDishes, branchId: getBranchId(), at, clockLead: getClockLead() };
  void unseenVoids.update((voids) => addVoid(voids, entry));
}

export const confirmVoids = unseenVoids.clear;

/**
 * Deletes voids that are over eight hours old, if the backend's clock confirms that. Nobody cooks
 * these dishes any more.
 */
export async function forgetOldVoids(): Promise<void> {
  await unseenVoids.load();
  for (const old of unseenVoids.get()) {
    if (await isOverEightHoursOld(old.at, old.clockLead)) {
      await unseenVoids.update((voids) => voids.filter((each) => each !== old));
    }
  }
}

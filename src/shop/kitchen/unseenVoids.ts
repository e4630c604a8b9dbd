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
const unseen = createStoredValue<readonly UnseenVoid[]>({
  key: "tamboru.kitchen.voids",
  initial: [],
  parse: (text) => readList(parseJson(text)) as UnseenVoid[],
  format: (voids) => JSON.stringify(voids),
});

export const listUnseenVoids = (): readonly VoidedDishes[] =>
  unseen.get().filter((each) => isOfBranch(each, getBranchId()));

export function storeUnseenVoid(news: VoidedDishes): void {
  const at = new Date().toISOString();
  const noted = { ...news, branchId: getBranchId(), at, clockLead: getClockLead() };
  void unseen.update((voids) => addVoid(voids, noted));
}

export const confirmVoids = unseen.clear;

/**
 * Deletes voids that are over eight hours old, if the backend's clock confirms that. Nobody cooks
 * these dishes any more.
 */
export async function forgetOldVoids(): Promise<void> {
  await unseen.load();
  for (const old of unseen.get()) {
    if (await isOverEightHoursOld(old.at, old.clockLead)) {
      await unseen.update((voids) => voids.filter((each) => each !== old));
    }
  }
}

/**
 * A bill may be paid in several steps, on several screens. All steps use the same client id, the
 * pay-chain id, so that the backend sees one sale. The id is stored until the bill is paid. If that
 * never happens, the id is deleted after 30 days, with the next payment of another bill.
 */

import { logAndReturn } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import { type JsonRecord, readNumber, readRecord } from "../../base/reading";
import { runInOrder } from "../../base/runInOrder";
import { getItem, removeItem, setItem, updateJSON } from "../../base/store";
import { DAY_MS } from "../../base/time/days";
import { getSaleClientId } from "./storedSales";

const storageKeyOf = (salesNum: string) => `tamboru.paychain.${salesNum}`;

/** The key under which the time of each stored id is kept, by sales number. */
const TIMES_KEY = "tamboru.paychains";
const MAX_AGE_MS = 30 * DAY_MS;

const prefixOf = (salesNum: string) => `payment-${salesNum.trim()}-`;

export function buildPayChainId(salesNum: string): string {
  return prefixOf(salesNum) + uuidv7();
}

export function isPayChainIdFor(id: string, salesNum: string): boolean {
  const name = id.trim();
  const prefix = prefixOf(salesNum);
  return salesNum.trim() !== "" && name.startsWith(prefix) && name.length > prefix.length;
}

/**
 * The client id under which a bill is paid: `clientId` if given, else that of the saved sale, else
 * the one from an earlier step. Creates one if there is none. Without a sales number, nothing is
 * stored: each call returns `clientId`, or a new id if that is empty.
 */
export async function getOrCreatePayChainId(salesNum: string, clientId = ""): Promise<string> {
  const number = salesNum.trim();
  const given = clientId.trim();
  if (number === "") return given || uuidv7();
  const key = storageKeyOf(number);
  // Calls for the same bill run one after the other, so that two simultaneous steps get the same
  // id.
  return runInOrder(key, async () => {
    const existingId = given || (await getSaleClientId(number));
    if (!existingId) {
      const earlier = await getItem(key);
      if (earlier) return earlier;
    }
    const id = existingId || buildPayChainId(number);
    await setItem(key, id);
    await changeTimes((times) => ({ ...times, [number]: Date.now() }));
    return id;
  });
}

/** Deletes the stored id of a bill. Call it once the bill is paid: its sale has the id then. */
export async function deletePayChainId(salesNum: string): Promise<void> {
  const number = salesNum.trim();
  await runInOrder(storageKeyOf(number), () => removeItem(storageKeyOf(number)));
  await changeTimes(({ [number]: _paid, ...others }) => others);
}

/** Changes the stored times, and deletes all ids that are older than 30 days. */
async function changeTimes(change: (times: JsonRecord) => JsonRecord): Promise<void> {
  const isOld = (at: unknown) => !(Date.now() - readNumber(at) < MAX_AGE_MS);
  await updateJSON<unknown>(TIMES_KEY, {}, async (stored) => {
    const times = Object.entries(change(readRecord(stored)));
    for (const [number, at] of times) if (isOld(at)) await removeItem(storageKeyOf(number));
    return Object.fromEntries(times.filter(([, at]) => !isOld(at)));
  }).catch(logAndReturn("store a payment's id"));
}

/**
 * A bill may be paid in several steps, on several screens. All of them go by one client id, so that
 * the backend sees one sale: the pay-chain id. It is kept in the store until the bill is paid, or for 30 days.
 */

import { noteFailure } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import { type JsonRecord, readNumber, readRecord } from "../../base/reading";
import { getItem, removeItem, setItem, updateJSON } from "../../base/store";
import { DAY_MS } from "../../base/time/days";
import { inTurn } from "../../base/turns";
import { getSaleClientId } from "./storedSales";

const keyOf = (salesNum: string) => `tamboru.paychain.${salesNum}`;

/** When each of the ids was kept, by sales number. */
const TIMES_KEY = "tamboru.paychains";
const KEPT_MS = 30 * DAY_MS;

const prefixOf = (salesNum: string) => `payment-${salesNum.trim()}-`;

export function buildPayChainId(salesNum: string): string {
  return prefixOf(salesNum) + uuidv7();
}

export function isPayChainIdFor(id: string, salesNum: string): boolean {
  const name = id.trim();
  const prefix = prefixOf(salesNum);
  return salesNum.trim() !== "" && name.startsWith(prefix) && name.length > prefix.length;
}

/** A client id that the caller knows wins, then that of the saved sale, then the one of an earlier step. */
export async function getOrCreatePayChainId(salesNum: string, clientId = ""): Promise<string> {
  const number = salesNum.trim();
  const given = clientId.trim();
  if (number === "") return given || uuidv7();
  const key = keyOf(number);
  // Two steps that ask at once must not get an id each.
  return inTurn(key, async () => {
    const known = given || (await getSaleClientId(number));
    if (!known) {
      const earlier = await getItem(key);
      if (earlier) return earlier;
    }
    const id = known || buildPayChainId(number);
    await setItem(key, id);
    await changeTimes((times) => ({ ...times, [number]: Date.now() }));
    return id;
  });
}

/** The bill is paid, and its sale has the id. */
export async function forgetPayChainId(salesNum: string): Promise<void> {
  const number = salesNum.trim();
  await inTurn(keyOf(number), () => removeItem(keyOf(number)));
  await changeTimes(({ [number]: _paid, ...others }) => others);
}

/** Lets go of the ids that are too old, too. */
async function changeTimes(change: (times: JsonRecord) => JsonRecord): Promise<void> {
  const isOld = (at: unknown) => !(Date.now() - readNumber(at) < KEPT_MS);
  await updateJSON<unknown>(TIMES_KEY, {}, async (stored) => {
    const times = Object.entries(change(readRecord(stored)));
    for (const [number, at] of times) if (isOld(at)) await removeItem(keyOf(number));
    return Object.fromEntries(times.filter(([, at]) => !isOld(at)));
  }).catch(noteFailure("keep a payment's id"));
}

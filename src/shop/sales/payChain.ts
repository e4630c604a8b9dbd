import { uuidv7 } from "../../base/ids";
import { getItem, setItem } from "../../base/store";
import { inTurn } from "../../base/turns";
import { getSaleClientId } from "./storedSales";

/**
 * A bill may be paid in several steps, on several screens. All of them go by one client id, so that
 * the backend sees one sale: the pay-chain id. It is kept in the store until the sale is saved.
 */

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
  const key = `tamboru.paychain.${number}`;
  // Two steps that ask at once must not get an id each.
  return inTurn(key, async () => {
    const known = given || (await getSaleClientId(number));
    if (!known) {
      const earlier = await getItem(key);
      if (earlier) return earlier;
    }
    const id = known || buildPayChainId(number);
    await setItem(key, id);
    return id;
  });
}

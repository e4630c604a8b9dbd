import { beErrorOf } from "../../backend/api/answers";
import { firstTextOrNumber, readRecord } from "../../base/reading";

/** Why the backend has answered a request with 409. */
type Conflict = {
  /**
   * "duplicate": the backend says that it has the sale already, or has had a request with the same
   * key. "display": another sale has its number. "unknown": the answer doesn't say.
   */
  kind: "duplicate" | "display" | "unknown";
  code: string;
};

const EXISTING_IDS = [
  "existingOrderId",
  "existing_order_id",
  "existingClientId",
  "existing_client_id",
  "orderId",
  "order_id",
];

const NUMBER_CONFLICT = /sale_display_conflict|display[\s_-]?(no|number)/i;
const DUPLICATE =
  /idempotency_key_reused|already[\s_-]?(exist|sync)|sudah[\s_-]?ada|duplikat|duplicate|unique.*client|client.*(unique|exist)/is;
/**
 * Texts that say that something doesn't exist. "Client session does not exist" would otherwise
 * count as a duplicate.
 */
const NOT_EXISTING = /(not|n['’]t|non|no longer)[\s_-]?exist|tidak[\s_-]?ada/i;

/**
 * Finds out from the answer's code and text why the backend has answered 409. `clientId`: the id
 * under which the request was sent.
 */
export function classify409(body: unknown, clientId: string): Conflict {
  const { code, message } =
    typeof body === "string" ? { code: body.trim(), message: "" } : beErrorOf(body);
  const words = `${code} ${message}`;
  // The answer may name the existing order, by the same client id.
  const hasSameClientId =
    clientId !== "" && EXISTING_IDS.some((name) => clientId === conflictField(body, [name]));
  if (code.toLowerCase() === "sale_display_conflict") return { kind: "display", code };
  if (hasSameClientId) return { kind: "duplicate", code };
  // Checked before duplicates: "display number already exists" is about the number, not the sale.
  if (NUMBER_CONFLICT.test(words)) return { kind: "display", code };
  const isDuplicate = DUPLICATE.test(words) && !NOT_EXISTING.test(words);
  return { kind: isDuplicate ? "duplicate" : "unknown", code };
}

/**
 * Returns the value of the first of these fields that the answer has. Also searches the answer's
 * data and its error. Returns an empty text if there is none. If the answer itself is a text,
 * returns that.
 */
export function conflictField(body: unknown, names: readonly string[]): string {
  if (typeof body === "string") return body.trim();
  const { data, error } = readRecord(body);
  const places = [body, data, error, readRecord(error).data].map(readRecord);
  return names.map((name) => firstTextOrNumber(places, [name])).find((text) => text !== "") ?? "";
}

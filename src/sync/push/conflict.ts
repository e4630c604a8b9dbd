import { beErrorOf } from "../../backend/api/answers";
import { firstTextOrNumber, readRecord } from "../../base/reading";

/** Why the backend answers 409 to something that is booked once. */
type Conflict = {
  /** It has the sale already; or another sale has its number; or it doesn't say. */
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

const DISPLAY = /sale_display_conflict|display[\s_-]?(no|number)/i;
const DUPLICATE =
  /idempotency_key_reused|already[\s_-]?(exist|sync)|sudah[\s_-]?ada|duplikat|duplicate|unique.*client|client.*(unique|exist)/is;
/** "Client session does not exist" has all the words of a duplicate. */
const ABSENT = /(not|n['’]t|non|no longer)[\s_-]?exist|tidak[\s_-]?ada/i;

export function classify409(body: unknown, clientId: string): Conflict {
  const { code, message } =
    typeof body === "string" ? { code: body.trim(), message: "" } : beErrorOf(body);
  const words = `${code} ${message}`;
  // It may name its order and the sale.
  const isKnown =
    clientId !== "" && EXISTING_IDS.some((name) => clientId === conflictField(body, [name]));
  if (code.toLowerCase() === "sale_display_conflict") return { kind: "display", code };
  if (isKnown) return { kind: "duplicate", code };
  // First, since a number that "already exists" is no sale that does.
  if (DISPLAY.test(words)) return { kind: "display", code };
  const isDuplicate = DUPLICATE.test(words) && !ABSENT.test(words);
  return { kind: isDuplicate ? "duplicate" : "unknown", code };
}

/** The value of the first of the names that holds one anywhere in the answer; a text is its own. */
export function conflictField(body: unknown, names: readonly string[]): string {
  if (typeof body === "string") return body.trim();
  const { data, error } = readRecord(body);
  const places = [body, data, error, readRecord(error).data].map(readRecord);
  return names.map((name) => firstTextOrNumber(places, [name])).find((text) => text !== "") ?? "";
}

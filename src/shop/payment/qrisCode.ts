import { isInvalid } from "../../backend/api/answers";
import { ApiPath } from "../../backend/api/apiPath";
import { askInTime, isOnlineMode } from "../../backend/api/wire";
import type { TextKey } from "../../base/i18n/lookup";
import { firstTextOrNumber, type JsonRecord, readRecord, readText } from "../../base/reading";
import { getGroupPaid } from "../sales/groupPaid";
import { isTillNumber } from "../sales/ids";
import { QRIS_ACQUIRERS } from "./qrisAcquirers";

/** The code that a guest pays an amount by. */
export function qrisReference(amount: number): string {
  return `QRIS-${String((7 * amount + 123_456) % 1_000_000).padStart(6, "0")}`;
}

export function qrisAcquirerKey(amount: number): TextKey {
  const code = QRIS_ACQUIRERS[amount % QRIS_ACQUIRERS.length] ?? QRIS_ACQUIRERS[0];
  return `qris_acq_${code}`;
}

const SIDE = 21;
const FINDER_SIDE = 7;
const FINDERS = ["0,0", "0,2", "2,0"];

/** The dark cells of the picture above the code, row by row. It only looks like one that can be read. */
export function qrisPattern(amount: number): readonly boolean[] {
  return Array.from({ length: SIDE * SIDE }, (_, cell) => {
    const row = Math.floor(cell / SIDE);
    const column = cell % SIDE;
    const corner = [row, column].map((place) => Math.floor(place / FINDER_SIDE)).join();
    return FINDERS.includes(corner)
      ? isDarkInFinder(row % FINDER_SIDE, column % FINDER_SIDE)
      : (31 * row + 17 * column + 13 * amount) % 7 < 3;
  });
}

function isDarkInFinder(row: number, column: number): boolean {
  const fromMiddle = Math.max(Math.abs(row - 3), Math.abs(column - 3));
  return fromMiddle !== 2;
}

export type QrisSale = { amount: number; clientId: string; salesNum: string };

/** Without a backend there is nobody to ask, and the third look finds it paid. */
const SIMULATED_LOOKS = 3;

/** Whether the guest has paid; null when nobody could tell. `look` counts how often it was asked. */
export async function isQrisPaid(sale: QrisSale, look: number): Promise<boolean | null> {
  if (!isOnlineMode()) return look >= SIMULATED_LOOKS;
  const { amount: total, salesNum } = sale;
  // Guests who share a bill pay under its one client id. The first one's payment must not pay for the next.
  const { payCount } = await getGroupPaid(salesNum);
  const clientId = sale.clientId && payCount > 0 ? `${sale.clientId}-${payCount}` : sale.clientId;
  const ask = (bill: JsonRecord) =>
    askInTime(ApiPath.pushOrderView, { body: { refCode: qrisReference(total), total, ...bill } });
  let answer = await ask(clientId ? { clientId } : {});
  // The number tells bills of one amount apart as well, but not the shares of one bill.
  const isNumberEnough = clientId !== "" && salesNum !== "" && payCount === 0;
  if (isNumberEnough && answer.is === "refused" && isInvalid(answer)) {
    answer = await ask({ salesNum });
  }
  if (answer.is === "silent") return null;
  const order = readRecord(answer.is === "taken" && answer.data);
  // Two bills of one amount have the same code, and the payment of one must not pay the other.
  const isOther = (own: string, named: string) => own !== "" && named !== "" && named !== own;
  const namedId = firstTextOrNumber([order], ["clientId", "client_id"]);
  if (isOther(clientId, namedId)) return false;
  const number = firstTextOrNumber([order], ["salesNum"]);
  // The merchant may call this very bill by a number of his own.
  if (namedId === "" && isTillNumber(number) && isOther(salesNum, number)) return false;
  return readText(order.status).trim().toUpperCase() === "PAID";
}

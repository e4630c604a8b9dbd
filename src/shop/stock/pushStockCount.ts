import type { TerminalApiFailure, TerminalApiResult } from "../../backend/api/terminalApi";
import { logAndReturn } from "../../base/failures";
import { readCount } from "../../base/reading";
import {
  createStockCount,
  fetchStockCountCurrent,
  fetchStockCountItems,
  type StockCountItem,
  submitStockCountItem,
} from "./stockCounts";
import { loadUnsentCounts, markCountSent, type StockItem } from "./stockItems";

type StockCountResult = {
  countId: number;
  /**
   * The number of dishes that have a quantity in the merchant's count now, including those that had
   * one before.
   */
  submitted: number;
  /** The number of dishes that aren't in the merchant's count. */
  skipped: number;
  failed: number;
};

/** After this many requests in a row without an answer, no more are sent. */
const MAX_UNANSWERED = 3;

/**
 * Sends the stock of dishes to the merchant's open stock count, or to a new one. Dishes without a
 * known stock are left out. If the merchant's count already has a quantity for a dish, it is
 * replaced only by a quantity that staff have counted on this device and that wasn't sent yet.
 * Rejects if the sending can't begin, for example because the merchant's count can't be opened.
 */
export async function pushStockCount(
  terminalId: string,
  items: readonly Pick<StockItem, "id" | "name" | "stock">[],
): Promise<StockCountResult> {
  const id = terminalId.trim();
  if (id === "") throw new Error("no-terminal");
  const countId = await findOrCreateCount(id);
  const merchantItems = indexByName(
    await requireAnswer("items", fetchStockCountItems(id, countId)),
  );
  const unsentCounts = await loadUnsentCounts();

  const result = { countId, submitted: 0, skipped: 0, failed: 0 };
  let unanswered = 0;
  for (const dish of items) {
    const unsentCount = unsentCounts.get(dish.id);
    const stock = unsentCount?.countedQty ?? dish.stock;
    if (stock === null) continue;
    const item = merchantItems.get(nameKeyOf(dish.name));
    if (!item) {
      result.skipped += 1;
      continue;
    }
    if (item.countedQty !== null && !unsentCount) {
      result.submitted += 1;
      continue;
    }
    if (unanswered < MAX_UNANSWERED) {
      const countedQty = readCount(stock);
      const answer = await submitStockCountItem(id, countId, { ...item, countedQty });
      unanswered = answer.ok || answer.is === "refused" ? 0 : unanswered + 1;
      if (answer.ok) {
        result.submitted += 1;
        if (unsentCount)
          await markCountSent(dish.id, unsentCount).catch(
            logAndReturn("store that a count was sent"),
          );
        continue;
      }
    }
    result.failed += 1;
  }
  return result;
}

async function findOrCreateCount(terminalId: string): Promise<number> {
  const current = await requireAnswer("current", fetchStockCountCurrent(terminalId));
  if (current?.id) return current.id;
  const note = `Opname kasir ${new Date().toISOString().slice(0, 10)}`;
  const { id } = await requireAnswer("create", createStockCount(terminalId, note));
  if (!id) throw new Error("create:empty");
  return id;
}

/** The items by name. If several have the same name, the first one is used. */
function indexByName(items: readonly StockCountItem[]): ReadonlyMap<string, StockCountItem> {
  const named = items.filter(({ name }) => nameKeyOf(name) !== "");
  return new Map(named.reverse().map((item) => [nameKeyOf(item.name), item]));
}

const nameKeyOf = (name: string) => name.trim().toLowerCase();

async function requireAnswer<T>(step: string, request: Promise<TerminalApiResult<T>>): Promise<T> {
  const answer = await request;
  if (answer.ok) return answer.data;
  throw new Error(`${step}:${hasAnswered(answer) ? answer.status : "offline"}`);
}

const hasAnswered = ({ status, fromDummy }: TerminalApiFailure) => status > 0 && !fromDummy;

import { ApiPath } from "../../backend/api/apiPath";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { withoutOrderFields } from "../../shop/moves/moveReport";
import type { PushOutcome } from "./pushOutcome";
import type { PushRun } from "./pushRequest";
import { pushSale } from "./pushSale";

/** Reports dishes that were moved to another table. */
export function pushMove(item: OutboxItem, run: PushRun): Promise<PushOutcome> {
  const { payload: body } = item;
  return pushSale(item, { path: ApiPath.moveItems, body, plain: withoutOrderFields(body) }, run);
}

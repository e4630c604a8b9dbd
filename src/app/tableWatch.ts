import { isNetworkUp } from "../backend/realtime/online";
import type { Unsubscribe } from "../base/listeners";
import { repeat } from "../base/repeat";
import { getSession } from "../session/session";
import { hasGuests } from "../shop/orders/tableUse";
import { refreshTables } from "../sync/pull/refreshTables";

/** Others must not be seated for longer than a minute where guests still eat. */
const LOOK_MS = 45_000;

/**
 * No live message tells of a table, and a till at which nobody does anything pulls nothing. So one that has guests
 * at tables looks after them by itself, and takes back what another has freed.
 */
export function startTableWatch(): Unsubscribe {
  return repeat(LOOK_MS, async () => {
    if (getSession()?.offline || !(await hasGuests())) return;
    if (await isNetworkUp()) await refreshTables();
  });
}

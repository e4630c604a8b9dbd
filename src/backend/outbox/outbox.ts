/**
 * The outbox: a queue of sales, operations and other entries for the backend. Changed database rows
 * are in a second queue (`changedRows.ts`). The outbox is kept in memory, so that selling doesn't
 * wait for the device's storage or the network, and is stored a moment later. The time of the last
 * contact with the backend is stored with it.
 */

import { initDb } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import { createListeners } from "../../base/listeners";
import { isRecord, parseJson, readText } from "../../base/reading";
import { getItemOrReject, setItem } from "../../base/store";
import { isOpenInOtherTab } from "../../platform/database";
import {
  getTerminalServerUrl,
  listAddressesOfCurrentServer,
  loadServerState,
} from "../../session/server";
import { enqueueOutboxPhysical, markUnsentRows, type RowOperation } from "./changedRows";
import { entryNameOf, type PayloadsByKind, salesNumOf } from "./entries";
import { isForOtherStaff } from "./isForOtherStaff";
import { isMasterData } from "./localRows";
import type { EntryOrigin, OutboxItem, OutboxKind } from "./outboxItem";
import { saveQueuedPin } from "./queuedPins";
import { deleteStoredEntry, listStoredEntries } from "./storedEntries";

const LIST_KEY = "tamboru.sync.outbox";
const UNREADABLE_KEY = "tamboru.sync.outbox.bad";
const CONTACT_TEXT_KEY = "tamboru.sync.last";
const CONTACT_MS_KEY = "tamboru.sync.lastMs";

/**
 * The items in the sequence in which they were queued. Their times can't tell it, because the
 * device's clock may be wrong. Exception: items that are queued before the stored outbox has been
 * read come before the stored items.
 */
let items = new Map<string, OutboxItem>();

/**
 * The same items by the number of their sale, for a quick search. undefined: it must be built
 * again.
 */
let itemsBySale: Map<string, OutboxItem[]> | undefined;
const contact = { text: "", ms: 0 };

let restoring: Promise<OutboxItem[]> | undefined;
let isRestored = false;

/**
 * Starts to read the stored outbox, unless that has been done. After a failure, the next call tries
 * again.
 */
export function hydrate(): void {
  restoring ??= restore();
}

/** Resolves when the stored items are in the outbox, or if they can't be read at the moment. */
export async function whenRestored(): Promise<void> {
  hydrate();
  await restoring;
}

/**
 * Reads the stored items and adds them behind those that were queued meanwhile. Returns the added
 * items.
 */
async function restore(): Promise<OutboxItem[]> {
  const added: OutboxItem[] = [];
  let hadPin = false;
  try {
    // In a browser, only the tab that has the database may read the queue. Another tab that gets
    // the database later would otherwise have an outdated copy and store it again.
    await initDb().catch((error) => {
      if (isOpenInOtherTab(error)) throw error;
    });
    const keys = [LIST_KEY, CONTACT_TEXT_KEY, CONTACT_MS_KEY];
    const [list, text, ms] = await Promise.all(keys.map(getItemOrReject));
    await loadServerState();
    for (const stored of await parseList(list ?? "[]")) {
      if (items.has(stored.id)) continue;
      const item = withoutPin(stored);
      hadPin ||= item !== stored;
      added.push(item);
    }
    setItems([...items.values(), ...added]);
    contact.text ||= text ?? "";
    contact.ms ||= Number(ms) || 0;
    isRestored = true;
  } catch (error) {
    restoring = undefined;
    logAndReturn("read the stored outbox")(error);
  }
  if (hadPin) void persistOutbox();
  return added;
}

async function parseList(text: string): Promise<OutboxItem[]> {
  const list = parseJson(text);
  if (Array.isArray(list)) return list.filter(isOutboxItem);
  // Keeps a copy, because the next write replaces the list. It may hold sales that can still be
  // recovered.
  await setItem(UNREADABLE_KEY, text);
  return [];
}

function isOutboxItem(value: unknown): value is OutboxItem {
  return isRecord(value) && typeof value.id === "string" && isRecord(value.payload);
}

/**
 * Moves the item's PIN to the secure storage, and returns a copy without it. An item without a PIN
 * is returned as it is.
 */
function withoutPin(item: OutboxItem): OutboxItem {
  if (!("pin" in item.payload)) return item;
  const { pin, ...payload } = item.payload;
  const text = readText(pin);
  if (text !== "") saveQueuedPin(item.id, text);
  return { ...item, payload };
}

function setItems(list: readonly OutboxItem[]): void {
  items = new Map(list.map((item) => [item.id, item]));
  itemsBySale = undefined;
}

let hasUnstoredChanges = false;
let writing: Promise<void> | undefined;

/**
 * Stores the outbox. Resolves when writing its present content has ended, even if the device's
 * store has refused it. If the items of the last run can't be read at the moment, nothing is
 * written. Writes never overlap: changes that are made during a write are stored together by the
 * next one.
 */
export function persistOutbox(): Promise<void> {
  hasUnstoredChanges = true;
  writing ??= writeOutbox();
  return writing;
}

async function writeOutbox(): Promise<void> {
  while (hasUnstoredChanges) {
    hasUnstoredChanges = false;
    await whenRestored();
    // Writing now would delete stored items that haven't been read yet.
    if (!isRestored) break;
    await setItem(LIST_KEY, JSON.stringify([...items.values()]));
    await setItem(CONTACT_TEXT_KEY, contact.text);
    await setItem(CONTACT_MS_KEY, String(contact.ms));
  }
  writing = undefined;
}

const newItemListeners = createListeners<[OutboxItem]>();

/** Calls the listener with each new item. */
export const onQueued = newItemListeners.subscribe;

/**
 * Queues an entry immediately. If the outbox already has an item with this key, even one that was
 * sent, returns that item unchanged. So a repeated call does no harm.
 */
export function enqueueSync<Kind extends OutboxKind>(
  kind: Kind,
  payload: PayloadsByKind[Kind],
  dedupeKey = "",
): OutboxItem {
  const hasItem = items.has(dedupeKey);
  const item = addOutboxItem(kind, payload, dedupeKey);
  if (!hasItem) void persistOutbox();
  return item;
}

/**
 * Like `enqueueSync`, but doesn't store the outbox, which may be megabytes long. The caller must
 * call `persistOutbox`.
 */
export function addOutboxItem<Kind extends OutboxKind>(
  kind: Kind,
  payload: PayloadsByKind[Kind],
  dedupeKey = "",
): OutboxItem {
  hydrate();
  const existing = items.get(dedupeKey);
  if (existing) return existing;
  const item = withoutPin({
    id: dedupeKey || uuidv7(),
    kind,
    payload,
    createdAt: new Date().toISOString(),
    status: "antre",
  });
  items.set(item.id, item);
  if (itemsBySale) addItemToSale(itemsBySale, item);
  newItemListeners.notify(item);
  return item;
}

/**
 * Queues the entries that were stored with their change, but hadn't reached the outbox when the app
 * ended. Call it when the app starts.
 */
export async function queueStoredEntries(): Promise<void> {
  await Promise.all([initDb(), whenRestored()]);
  for (const { id, kind, payload } of await listStoredEntries()) {
    const item = enqueueSync(kind, payload, id);
    if (!isUnsent(item)) await deleteStoredEntry(id);
    else if (entryNameOf(item) === "sale") {
      // The last run may have sent the sale, and ended before it stored that.
      item.isTold = true;
      // The stored entry may be newer than the item in the outbox: the bill may have moved to
      // another table, and have another number since. The last run may have sent that, too.
      if (JSON.stringify(payload) !== JSON.stringify(item.payload)) {
        setPayload(item, payload);
        item.isTold = true;
      }
    }
  }
}

/**
 * Queues a change of a database row in the queue of changed rows and, except for master data, also
 * in the outbox.
 */
export async function enqueueOutbox(
  table: string,
  rowKey: string,
  op: RowOperation,
): Promise<void> {
  hydrate();
  await enqueueOutboxPhysical(table, rowKey, op);
  if (!isMasterData(table)) enqueueSync("other", { table, rowId: rowKey, op });
}

/**
 * Returns the items for the server that the device uses, also those that were sent. Items for other
 * servers stay in the outbox until the device uses their server again.
 */
export function listOutbox(): OutboxItem[] {
  hydrate();
  const addresses = listAddressesOfCurrentServer();
  return [...items.values()].filter((item) => isForServer(addresses, item));
}

/**
 * Returns the items with this `salesNum` in their payload, also those that were sent. Only for the
 * server that the device uses.
 */
export function listItemsOfSale(salesNum: string): OutboxItem[] {
  hydrate();
  if (!itemsBySale) {
    itemsBySale = new Map();
    for (const item of items.values()) addItemToSale(itemsBySale, item);
  }
  const addresses = listAddressesOfCurrentServer();
  return (itemsBySale.get(salesNum) ?? []).filter((item) => isForServer(addresses, item));
}

function addItemToSale(sales: Map<string, OutboxItem[]>, item: OutboxItem): void {
  const salesNum = salesNumOf(item.payload);
  const existing = sales.get(salesNum);
  if (existing) existing.push(item);
  else sales.set(salesNum, [item]);
}

/**
 * Replaces an item's payload. If the backend may have the old payload of a sale, that is kept in
 * `toldAs`. If the new payload may be about another sale, use this function instead of assigning
 * `payload`.
 */
export function setPayload(item: OutboxItem, payload: OutboxItem["payload"]): void {
  if (item.isTold) item.toldAs = [item.payload, ...(item.toldAs ?? [])];
  item.isTold = undefined;
  item.payload = payload;
  itemsBySale = undefined;
}

const isForServer = (addresses: readonly string[], { madeAt }: OutboxItem) =>
  madeAt?.server === undefined || addresses.includes(madeAt.server);

export function isUnsent({ status }: OutboxItem): boolean {
  return status !== "terkirim";
}

/**
 * Whether the item still has to be sent. False also if it was removed from the outbox meanwhile.
 */
export function isStillQueued(item: OutboxItem): boolean {
  return isUnsent(item) && items.has(item.id);
}

/**
 * Returns how many items for the server that the device uses are unsent. Items about the working
 * hours of other staff don't count.
 */
export function pendingCount(): number {
  return listPending().filter((item) => !isForOtherStaff(item)).length;
}

/**
 * Returns how many unsent items are about the working hours of other staff. Each can only be sent
 * while that person is signed in.
 */
export function countEntriesOfOtherStaff(): number {
  return listPending().filter(isForOtherStaff).length;
}

const listPending = () =>
  listOutbox().filter(({ status }) => status === "antre" || status === "gagal");

/** Removes all items except the given ones and those for other servers. */
export function keepOnlyItems(remaining: readonly OutboxItem[]): void {
  const addresses = listAddressesOfCurrentServer();
  const itemsForOtherServers = [...items.values()].filter((item) => !isForServer(addresses, item));
  setItems([...itemsForOtherServers, ...remaining]);
}

/** Removes an item that needn't be sent any more. */
export function removeOutboxItem(id: string): void {
  if (!items.delete(id)) return;
  itemsBySale = undefined;
  void persistOutbox();
  void deleteStoredEntry(id);
}

/**
 * Returns the time of the last contact with the backend. `ms`: 0 if there was none, or if the
 * stored time hasn't been read yet. `text`: the time that users see as that of the last push.
 */
export function getLastContact(): Readonly<typeof contact> {
  hydrate();
  return contact;
}

/**
 * Sets the time of the last contact. It is stored by the next `persistOutbox`. Without `text`, the
 * shown time doesn't change.
 */
export function setLastContact(ms: number, text = contact.text): void {
  contact.ms = ms;
  contact.text = text;
}

let marking: Promise<void> = Promise.resolve();

/**
 * Marks all unsent items and changed rows with the terminal to which the device was bound, and with
 * that terminal's server, unless they are marked already. They are still sent in the name of that
 * terminal, but only while the device uses that server. Call it with the former terminal when the
 * device is bound to another one, or to none.
 */
export function markUnsentItems({ terminalCode, branchId }: EntryOrigin): void {
  if (terminalCode.trim() === "") return;
  const server = getTerminalServerUrl();
  const mark = (item: OutboxItem) => {
    if (isUnsent(item)) item.madeAt ??= { terminalCode, branchId, server };
  };
  hydrate();
  for (const item of items.values()) mark(item);
  const rows = markUnsentRows({ terminalCode, branchId, server });
  marking = Promise.all([marking, rows, restoring]).then(([, , restored]) => {
    restored?.forEach(mark);
    return persistOutbox();
  });
}

/** Resolves when `markUnsentItems` has marked and stored all unsent items. */
export function whenUnsentItemsMarked(): Promise<void> {
  return marking;
}

/**
 * The queue of everything that the backend must hear of. It lives in memory, so that selling never
 * waits for the device's store or the network, and is mirrored to the store, together with the time
 * of the last contact with the backend.
 */

import { initDb } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import { createListeners } from "../../base/listeners";
import { isRecord, parseJson, readText } from "../../base/reading";
import { readItem, setItem } from "../../base/store";
import { isOpenElsewhere } from "../../platform/database";
import { getHomeAddress, getServerAddresses, loadServerState } from "../../session/server";
import { enqueueOutboxPhysical, isMasterData, markRowsOf, type RowChange } from "./changedRows";
import { nameOf, type Payloads, salesNumOf } from "./entries";
import { isOfColleague } from "./ofColleague";
import type { OutboxItem, OutboxKind, TerminalMark } from "./outboxItem";
import { forgetOwedItem, listOwedItems } from "./owedItems";
import { keepPin } from "./queuedPins";

const LIST_KEY = "tamboru.sync.outbox";
const UNREADABLE_KEY = "tamboru.sync.outbox.bad";
const CONTACT_TEXT_KEY = "tamboru.sync.last";
const CONTACT_MS_KEY = "tamboru.sync.lastMs";

/** As they were queued, so that no clock has to tell what came first. What an earlier run left joins at the end. */
let items = new Map<string, OutboxItem>();

/** The same by sale, so that nobody searches thousands for each. undefined: to be made anew. */
let bySale: Map<string, OutboxItem[]> | undefined;
const contact = { text: "", ms: 0 };

let restoring: Promise<OutboxItem[]> | undefined;
let isRestored = false;

/** Starts to read what an earlier run has left, once. After a failure the next call tries again. */
export function hydrate(): void {
  restoring ??= restore();
}

/** Resolves when what an earlier run has left is in the list, or can't be read now. */
export async function whenRestored(): Promise<void> {
  hydrate();
  await restoring;
}

/** Gives the items that it has added. They stand behind what was queued meanwhile. */
async function restore(): Promise<OutboxItem[]> {
  const added: OutboxItem[] = [];
  let hadPin = false;
  try {
    // The browser tab that has the database looks after the queue. By the time this one takes over, what
    // it had read here would be old, and the next write would bring it back.
    await initDb().catch((error) => {
      if (isOpenElsewhere(error)) throw error;
    });
    const keys = [LIST_KEY, CONTACT_TEXT_KEY, CONTACT_MS_KEY];
    const [list, text, ms] = await Promise.all(keys.map(readItem));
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
    noteFailure("read the stored outbox")(error);
  }
  if (hadPin) void persistOutbox();
  return added;
}

async function parseList(text: string): Promise<OutboxItem[]> {
  const list = parseJson(text);
  if (Array.isArray(list)) return list.filter(isOutboxItem);
  // The next write replaces the list, and with it sales that somebody may still be able to save.
  await setItem(UNREADABLE_KEY, text);
  return [];
}

function isOutboxItem(value: unknown): value is OutboxItem {
  return isRecord(value) && typeof value.id === "string" && isRecord(value.payload);
}

/** The same item, or a copy whose PIN has moved to the safe place. */
function withoutPin(item: OutboxItem): OutboxItem {
  if (!("pin" in item.payload)) return item;
  const { pin, ...payload } = item.payload;
  const text = readText(pin);
  if (text !== "") keepPin(item.id, text);
  return { ...item, payload };
}

function setItems(list: readonly OutboxItem[]): void {
  items = new Map(list.map((item) => [item.id, item]));
  bySale = undefined;
}

let isStale = false;
let writing: Promise<void> | undefined;

/**
 * Resolves when the list as it is now is stored. Writes never overlap, and changes that come during
 * one share the next.
 */
export function persistOutbox(): Promise<void> {
  isStale = true;
  writing ??= write();
  return writing;
}

async function write(): Promise<void> {
  while (isStale) {
    isStale = false;
    await whenRestored();
    // What is not in the list yet would be wiped out.
    if (!isRestored) break;
    await setItem(LIST_KEY, JSON.stringify([...items.values()]));
    await setItem(CONTACT_TEXT_KEY, contact.text);
    await setItem(CONTACT_MS_KEY, String(contact.ms));
  }
  writing = undefined;
}

const queued = createListeners<[OutboxItem]>();

/** Called with each item that is new in the queue. */
export const onQueued = queued.subscribe;

/**
 * Queues something at once. A key that is in the list already gives the item that has it, unchanged,
 * so a repeated call does no harm.
 */
export function enqueueSync<Kind extends OutboxKind>(
  kind: Kind,
  payload: Payloads[Kind],
  dedupeKey = "",
): OutboxItem {
  const isKnown = items.has(dedupeKey);
  const item = addItem(kind, payload, dedupeKey);
  if (!isKnown) void persistOutbox();
  return item;
}

/** As `enqueueSync`, but leaves it to the caller to store the list, which may be megabytes long. */
export function addItem<Kind extends OutboxKind>(
  kind: Kind,
  payload: Payloads[Kind],
  dedupeKey = "",
): OutboxItem {
  hydrate();
  const known = items.get(dedupeKey);
  if (known) return known;
  const item = withoutPin({
    id: dedupeKey || uuidv7(),
    kind,
    payload,
    createdAt: new Date().toISOString(),
    status: "antre",
  });
  items.set(item.id, item);
  if (bySale) addTo(bySale, item);
  queued.notify(item);
  return item;
}

/** At start-up: queues what an earlier run owed and could not queue any more. */
export async function queueOwed(): Promise<void> {
  await Promise.all([initDb(), whenRestored()]);
  for (const { id, kind, payload } of await listOwedItems()) {
    const item = enqueueSync(kind, payload, id);
    if (!isUnsent(item)) await forgetOwedItem(id);
    // The list may not know yet that the bill has moved, and has another number since.
    else if (nameOf(item) === "sale") setPayload(item, payload);
  }
}

/** Queues the change of a database row. Changes of master data have no need of the list as well. */
export async function enqueueOutbox(table: string, rowKey: string, op: RowChange): Promise<void> {
  hydrate();
  await enqueueOutboxPhysical(table, rowKey, op);
  if (!isMasterData(table)) enqueueSync("other", { table, rowId: rowKey, op });
}

/** What is for the server that the device uses. The rest sleeps until the device comes back to its server. */
export function listOutbox(): OutboxItem[] {
  hydrate();
  const addresses = getServerAddresses();
  return [...items.values()].filter((item) => isForOneOf(addresses, item));
}

/** Of these, what concerns that sale. */
export function listOfSale(salesNum: string): OutboxItem[] {
  hydrate();
  if (!bySale) {
    bySale = new Map();
    for (const item of items.values()) addTo(bySale, item);
  }
  const addresses = getServerAddresses();
  return (bySale.get(salesNum) ?? []).filter((item) => isForOneOf(addresses, item));
}

function addTo(sales: Map<string, OutboxItem[]>, item: OutboxItem): void {
  const salesNum = salesNumOf(item.payload);
  const known = sales.get(salesNum);
  if (known) known.push(item);
  else sales.set(salesNum, [item]);
}

/** It may be about another sale by now. */
export function setPayload(item: OutboxItem, payload: OutboxItem["payload"]): void {
  item.payload = payload;
  bySale = undefined;
}

const isForOneOf = (addresses: readonly string[], { madeAt }: OutboxItem) =>
  madeAt?.server === undefined || addresses.includes(madeAt.server);

export function isUnsent({ status }: OutboxItem): boolean {
  return status !== "terkirim";
}

/** Whether it still has to be sent. By now the backend may have been told by another way. */
export function isWaiting(item: OutboxItem): boolean {
  return isUnsent(item) && items.has(item.id);
}

/** What the next push can send. */
export function pendingCount(): number {
  return listPending().filter((item) => !isOfColleague(item)).length;
}

/** What no push sends before somebody else signs in. */
export function countOfColleagues(): number {
  return listPending().filter(isOfColleague).length;
}

const listPending = () =>
  listOutbox().filter(({ status }) => status === "antre" || status === "gagal");

/** Leaves only the given items in the list, in their order, and what is for other servers. */
export function keepOnly(kept: readonly OutboxItem[]): void {
  const addresses = getServerAddresses();
  const others = [...items.values()].filter((item) => !isForOneOf(addresses, item));
  setItems([...others, ...kept]);
}

/** The backend has been told by another way. */
export function dropItem(id: string): void {
  if (!items.delete(id)) return;
  bySale = undefined;
  void persistOutbox();
  void forgetOwedItem(id);
}

/** When the backend was last heard of: the time, and how it is shown. */
export function getContact(): Readonly<typeof contact> {
  hydrate();
  return contact;
}

/** Lasts with the next `persistOutbox`. Without a text, the shown one stays. */
export function setContact(ms: number, text = contact.text): void {
  contact.ms = ms;
  contact.text = text;
}

let marking: Promise<void> = Promise.resolve();

/**
 * The device has become another terminal. What is still waiting belongs to the former one, and is
 * sent in its name, to its server.
 */
export function markFormerTerminal({ terminalCode, branchId }: TerminalMark): void {
  if (terminalCode.trim() === "") return;
  const server = getHomeAddress();
  const mark = (item: OutboxItem) => {
    if (isUnsent(item)) item.madeAt ??= { terminalCode, branchId, server };
  };
  hydrate();
  for (const item of items.values()) mark(item);
  const rows = markRowsOf({ terminalCode, branchId, server });
  marking = Promise.all([marking, rows, restoring]).then(([, , restored]) => {
    restored?.forEach(mark);
    return persistOutbox();
  });
}

/** Resolves when whatever waits tells where it was made. */
export function whenMarked(): Promise<void> {
  return marking;
}

import { isOfBranch } from "../../base/db/branchRows";
import { initDb, query, type SqlValue } from "../../base/db/database";
import { parseJson, readId, readRecord, readText, readWhole } from "../../base/reading";
import { fmtStoredTimeInTz } from "../../base/time/format";
import { parseStoredTime } from "../../base/time/zone";
import { getBranchId } from "../../session/binding";
import { isForAddedDishes } from "./dishTickets";
import { kitchenNote } from "./kitchenNote";
import type { PushedContent } from "./pushTicket";
import { type KitchenItem, type KitchenTicket, readTicketStatus } from "./ticket";
import { findVoidedDishes, type VoidedDishes } from "./voidedDishes";

export const MAX_LISTED_TICKETS = 200;

/** After this time, a ticket that isn't served is listed behind the others, as served ones are. */
const OUTDATED_MS = 24 * 3_600_000;

type KitchenUpdate = {
  /**
   * New and cooking tickets, the newest first. Behind them are the served ones, and those that are
   * over a day old. Void ones are left out. If nothing has changed, this is the same list object as
   * before.
   */
  tickets: readonly KitchenTicket[];
  /** Dishes that were voided since the list was last loaded. */
  voided: readonly VoidedDishes[];
};

/**
 * Loads the kitchen's tickets, at most `MAX_LISTED_TICKETS`: those that the kitchen has to cook
 * come first. `before`: the tickets of the last result. Those that haven't changed since are taken
 * from it. Rejects if the database fails.
 */
export async function refreshKitchenTickets(
  before: readonly KitchenTicket[] = [],
): Promise<KitchenUpdate> {
  await initDb();
  const since = new Date(Date.now() - OUTDATED_MS).toISOString();
  const rows = await query<Record<"id" | "status" | "version", string>>(TICKET_LIST_SQL, [since]);
  const formerTickets = new Map(before.map((ticket) => [ticket.id, ticket]));
  const hasChanged = ({ id, version }: (typeof rows)[number]) =>
    formerTickets.get(id)?.version !== version;
  const changedRows = rows.filter(hasChanged);
  const loadedTickets = new Map(
    changedRows.length > 0
      ? (await rowsToTickets(changedRows)).map((ticket) => [ticket.id, ticket])
      : [],
  );
  const ownBranchId = getBranchId();
  const tickets = rows.flatMap((row): KitchenTicket[] => {
    const ticket = loadedTickets.get(row.id) ?? formerTickets.get(row.id);
    const status = readTicketStatus(row.status);
    // The device may have belonged to another branch before.
    if (!ticket || !isOfBranch(ticket, ownBranchId)) return [];
    return [ticket.status === status ? ticket : { ...ticket, status }];
  });
  const shown = new Set(tickets.map(({ id }) => id));
  const voidTickets = await findVoidTickets(before.filter(({ id }) => !shown.has(id)));
  const isUnchanged =
    tickets.length === before.length && tickets.every((ticket, index) => ticket === before[index]);
  return {
    tickets: isUnchanged ? before : tickets,
    voided: findVoidedDishes(before, [...tickets, ...voidTickets]),
  };
}

/**
 * SQL for the newest tickets with one status. It only reads the index, so it is fast even with
 * years of tickets.
 */
const newestTicketsSql = (status: string) =>
  `SELECT * FROM (SELECT status, createdAt, rowid AS place FROM tr_kitchenticket
     WHERE status = '${status}' ORDER BY createdAt DESC, rowid DESC LIMIT ${MAX_LISTED_TICKETS})`;

/**
 * SQL for the list of tickets. It sorts them by minute, because the backend's times have no
 * seconds. Among tickets of the same minute, the one that arrived last is first.
 */
const TICKET_LIST_SQL = `
  SELECT ticket.id, ticket.status,
    COALESCE(ticket.updatedAt, '') || ' ' || COALESCE(sale.updatedAt, '') AS version
  FROM (SELECT place, substr(createdAt, 1, 16) AS minute,
      status = 'Selesai' OR createdAt < ? AS isBehind
    FROM (${["Baru", "Diproses", "Selesai"].map(newestTicketsSql).join(" UNION ALL ")})
    ORDER BY isBehind, minute DESC, place DESC LIMIT ${MAX_LISTED_TICKETS}
  ) AS latest JOIN tr_kitchenticket AS ticket ON ticket.rowid = place
  LEFT JOIN tr_saleshead AS sale ON sale.salesNum = ticket.salesNum
  ORDER BY isBehind, minute DESC, place DESC` as const;

/** Returns those of the tickets that are void now, without their dishes. */
async function findVoidTickets(
  unlisted: readonly KitchenTicket[],
): Promise<readonly KitchenTicket[]> {
  if (unlisted.length === 0) return [];
  const rows = await query<{ id: string }>(
    `SELECT id FROM tr_kitchenticket
     WHERE status = 'Batal' AND id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(unlisted.map(({ id }) => id))],
  );
  return unlisted
    .filter(({ id }) => rows.some((row) => row.id === id))
    .map((ticket) => ({ ...ticket, items: [] }));
}

/** Loads a ticket with its dishes. Returns undefined if it isn't stored. */
export async function readStoredTicket(id: string): Promise<KitchenTicket | undefined> {
  const [ticket] = await rowsToTickets([{ id, version: "" }]);
  return ticket;
}

type Row = Record<string, SqlValue>;

/**
 * Loads these tickets with their dishes. It takes three queries, however many tickets there are.
 */
async function rowsToTickets(
  wanted: readonly { id: string; version: string }[],
): Promise<KitchenTicket[]> {
  const versions = new Map(wanted.map(({ id, version }) => [id, version]));
  const rows = await query<Row>(
    `SELECT ticket.id, ticketNo, ticket.salesNum, ticket.status, ticket.createdAt, pushed,
       tableNo, salesMode, branchId, sale.createdAt AS soldAt
     FROM tr_kitchenticket AS ticket LEFT JOIN tr_saleshead AS sale ON sale.salesNum = ticket.salesNum
     WHERE ticket.id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify([...versions.keys()])],
  );
  const pushed = rows.map((row) => readRecord(parseJson(readText(row.pushed))) as PushedRow);
  const itemsOf = await loadSoldItems(
    rows.filter((_, index) => !pushed[index]?.items).map(({ salesNum }) => readText(salesNum)),
  );
  return rows.map((row, index) => {
    const { items, table, mode, time, orderId } = pushed[index] ?? {};
    const salesNum = readText(row.salesNum).trim();
    const no = readText(row.ticketNo).trim() || salesNum;
    const id = readText(row.id);
    const isOwnSale = !items;
    const branchId = readText(isOwnSale ? row.branchId : pushed[index]?.branchId);
    const madeAt = readText(row.createdAt || row.soldAt);
    return {
      id,
      no,
      salesNum,
      table: readText((isOwnSale && row.tableNo) || table || row.tableNo) || salesNum || no,
      mode: readText((isOwnSale && row.salesMode) || mode || row.salesMode),
      time: (!isOwnSale && time) || fmtStoredTimeInTz(madeAt),
      since: parseStoredTime(madeAt),
      items: items ?? itemsOf(id, salesNum),
      status: readTicketStatus(row.status),
      ...(readId(orderId) && { orderId }),
      branchId,
      version: versions.get(id) ?? "",
    };
  });
}

type PushedRow = Partial<PushedContent>;

/**
 * Loads the dishes of these sales, which were sold on this device. Returns a function that finds
 * the dishes of a ticket. Dishes that were voided or moved away are left out.
 */
async function loadSoldItems(
  salesNums: readonly string[],
): Promise<(ticketId: string, salesNum: string) => KitchenItem[]> {
  const numbers = [JSON.stringify(salesNums)];
  const lines = await query<Row>(
    `SELECT id, salesNum, ticketId, menuName, qty, price, note, stationId FROM tr_salesmenu
     WHERE salesNum IN (SELECT value FROM json_each(?)) AND qty > 0 ORDER BY rowid`,
    numbers,
  );
  const extras = await query<Row>(
    `SELECT salesMenuId, extraName FROM tr_salesmenuextra
     WHERE salesNum IN (SELECT value FROM json_each(?)) AND qty > 0 ORDER BY rowid`,
    numbers,
  );
  const extrasOf = new Map<SqlValue | undefined, string[]>();
  for (const { salesMenuId, extraName } of extras) {
    const names = extrasOf.get(salesMenuId) ?? [];
    extrasOf.set(salesMenuId, [...names, readText(extraName)]);
  }
  const items = new Map<string, KitchenItem[]>();
  for (const { id, salesNum, ticketId, menuName, qty, price, note, stationId } of lines) {
    const noteText = kitchenNote(readText(note), extrasOf.get(id) ?? []);
    const item: KitchenItem = {
      name: readText(menuName) || "-",
      qty: readWhole(qty),
      price: readWhole(price),
      ...(noteText && { note: noteText }),
      ...(stationId && { station: readText(stationId) }),
      ...(ticketId && { hasJoined: true }),
    };
    const key = readText(ticketId || salesNum);
    items.set(key, [...(items.get(key) ?? []), item]);
  }
  return (ticketId, salesNum) => [
    ...((!isForAddedDishes(ticketId) && items.get(salesNum)) || []),
    ...(items.get(ticketId) ?? []),
  ];
}

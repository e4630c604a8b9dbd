import { readText } from "../src/base/reading";
import { dbNowInTz } from "../src/base/time/format";
import type { Branch } from "./branches";
import type { Merchant } from "./merchant";
import { pageOf } from "./page";
import { ok, type Route, refuse } from "./route";
import { findPlace } from "./terminals";

/** What a list is made from. Pictures and files have their addresses at `url`. */
export type Shop = { branch: Branch; merchant: Merchant; url: string };

/**
 * An older route from which devices take one of the merchant's lists: only what has changed after `since`.
 * `movesOf`: how often a row has changed, where it may be as before by the time that somebody looks.
 */
export function pull<Row extends object>(
  path: string,
  rowsOf: (shop: Shop) => Row[],
  movesOf?: (shop: Shop, row: Row) => number,
): Route {
  return {
    method: "GET",
    path,
    handle({ headers, query }, merchant) {
      const branch = findBranch(merchant, query.branchId, headers["x-terminal-code"]);
      if (!branch) return refuse(404, "BRANCH_NOT_FOUND", "Cabang tidak ditemukan.");
      const url = urlOf(headers);
      const shop = { branch, merchant, url };
      const rows = rowsOf(shop);
      const looks = rows.map((row) => ({ ...row, moves: movesOf?.(shop, row) }));
      const changes = merchant.changes(`${url} ${branch.id} ${path}`, looks);
      const since = new Date(query.since ?? "").getTime() || 0;
      const items = rows
        .map((row, index) => ({ row, changedAt: changes[index] ?? 0 }))
        .filter(({ changedAt }) => changedAt >= since)
        .map(({ row, changedAt }) => ({
          ...row,
          lastSyncDate: dbNowInTz(new Date(changedAt), branch.timezone),
        }));
      return ok(pageOf(items, query.page));
    },
  };
}

/** A device that is bound to no branch yet sees the first. */
export function findBranch(
  merchant: Merchant,
  branchId: string | undefined,
  terminalCode?: string | string[],
): Branch | undefined {
  if (branchId) return merchant.branches.find(({ id }) => id === branchId);
  return findPlace(merchant, readText(terminalCode))?.branch ?? merchant.branches[0];
}

/** The address that the device itself has used. */
export const urlOf = ({ host }: { host?: string }) => `http://${host}`;

export const flagOf = (isSet: boolean) => (isSet ? 1 : 0);

import { readText } from "../src/base/reading";
import { dbNowInTz } from "../src/base/time/format";
import type { Branch } from "./branches";
import type { Merchant } from "./merchant";
import { pageOf } from "./pagedList";
import { ok, type Route, refuse } from "./route";
import { findBranchTerminal } from "./terminals";

/**
 * The data from which a list for a branch is made. `url`: this backend's address, for links to
 * pictures.
 */
export type PullSource = { branch: Branch; merchant: Merchant; url: string };

/**
 * Makes one of the older routes with which devices pull the merchant's lists. The route returns the
 * rows that have changed since the time in the request. `countChanges` returns how often a row has
 * changed. It is needed if a row can change and change back between two pulls.
 */
export function createPullRoute<Row extends object>(
  path: string,
  rowsOf: (source: PullSource) => Row[],
  countChanges?: (source: PullSource, row: Row) => number,
): Route {
  return {
    method: "GET",
    path,
    handle({ headers, query }, merchant) {
      const branch = findBranch(merchant, query.branchId, headers["x-terminal-code"]);
      if (!branch) return refuse(404, "BRANCH_NOT_FOUND", "Cabang tidak ditemukan.");
      const url = backendUrlFrom(headers);
      const source = { branch, merchant, url };
      const rows = rowsOf(source);
      const comparedRows = rows.map((row) => ({ ...row, moves: countChanges?.(source, row) }));
      const changes = merchant.changes(`${url} ${branch.id} ${path}`, comparedRows);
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

/**
 * Finds a branch by its id. Without an id, finds it by a terminal's code; if that is missing or
 * unknown, returns the first branch.
 */
export function findBranch(
  merchant: Merchant,
  branchId: string | undefined,
  terminalCode?: string | string[],
): Branch | undefined {
  if (branchId) return merchant.branches.find(({ id }) => id === branchId);
  return findBranchTerminal(merchant, readText(terminalCode))?.branch ?? merchant.branches[0];
}

/** This backend's address, as the device has used it. */
export const backendUrlFrom = ({ host }: { host?: string }) => `http://${host}`;

export const toNumberFlag = (isSet: boolean) => (isSet ? 1 : 0);

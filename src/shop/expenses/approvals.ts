/**
 * Stores which expenses and petty cash entries were approved on this device, by the id of their
 * row. Approvals on other devices aren't known here.
 */

import type { RowChangeEntry } from "../../backend/outbox/entries";
import { enqueueOutbox, enqueueSync } from "../../backend/outbox/outbox";
import { logAndReturn } from "../../base/failures";
import { createListeners } from "../../base/listeners";
import { type JsonRecord, readRecord, readText } from "../../base/reading";
import { getJSON, updateJSON } from "../../base/store";
import { getSession } from "../../session/session";

export const APPROVAL_KEY = "tamboru.expense.approved";
/** Earlier app versions stored approvals under this key. It is only read. */
const LEGACY_KEY = "tamboru.petty.approved";
const DETAIL_KEY = "tamboru.expense.approved.detail";

const TABLE = "tr_branchexpense";

export type ApprovedRows = Record<string, true>;

type ApprovalDetail = {
  /** The user id of the approver. */
  by: string;
  /** ISO time. */
  at: string;
};

const approvalListeners = createListeners<[rowId: string]>();
const revocationListeners = createListeners<[rowId: string]>();

export const subscribeApprovals = approvalListeners.subscribe;
export const subscribeApprovalRevokes = revocationListeners.subscribe;

export async function getApprovals(): Promise<ApprovedRows> {
  const maps = [await getJSON<unknown>(LEGACY_KEY), await getJSON<unknown>(APPROVAL_KEY)];
  return Object.assign({}, ...maps.map(readRecord));
}

export async function getApprovalDetail(rowId: string): Promise<ApprovalDetail | null> {
  const details = readRecord(await getJSON<unknown>(DETAIL_KEY));
  const { by, at } = readRecord(Object.hasOwn(details, rowId) ? details[rowId] : null);
  return by ? { by: readText(by), at: readText(at) } : null;
}

/**
 * Stores an approval and queues it for the backend. `approverId`: the user who approved; if empty,
 * the signed-in user. Rejects if nobody is signed in, or if the approval can't be stored.
 */
export async function markApproved(rowId: string, approverId: string): Promise<void> {
  const id = rowId.trim();
  const user = getSignedInId();
  if (id === "" || user === "") {
    throw new Error(
      "[pettyApproval] markApproved butuh id + sesi login terverifikasi — approve tanpa identitas sesi ditolak.",
    );
  }
  const detail: ApprovalDetail = { by: approverId.trim() || user, at: new Date().toISOString() };
  await updateStored(APPROVAL_KEY, (map) => ({ ...map, [id]: true }));
  await updateStored(DETAIL_KEY, (map) => ({ ...map, [id]: detail })).catch(
    logAndReturn("store who has approved"),
  );
  const { by: approvedBy, at: approvedAt } = detail;
  await queueApprovalChange({
    table: TABLE,
    rowId: id,
    op: "expense-approve",
    approvedBy,
    approvedAt,
  });
  approvalListeners.notify(id);
}

/**
 * Withdraws an approval and queues this for the backend. On this device, an approval that an
 * earlier app version has stored stays valid. Rejects if nobody is signed in, or if the change
 * can't be stored.
 */
export async function unapprove(rowId: string): Promise<void> {
  const id = rowId.trim();
  const revokedBy = getSignedInId();
  if (id === "" || revokedBy === "") {
    throw new Error("[pettyApproval] unapprove butuh id + sesi login terverifikasi.");
  }
  const revokedAt = new Date().toISOString();
  const remove = ({ [id]: _gone, ...rest }: JsonRecord) => rest;
  await updateStored(APPROVAL_KEY, remove);
  await updateStored(DETAIL_KEY, remove).catch(logAndReturn("delete who has approved"));
  await queueApprovalChange({
    table: TABLE,
    rowId: id,
    op: "expense-unapprove",
    revokedBy,
    revokedAt,
  });
  revocationListeners.notify(id);
}

const updateStored = (key: string, edit: (map: JsonRecord) => JsonRecord) =>
  updateJSON<unknown>(key, {}, (stored) => edit(readRecord(stored)));

async function queueApprovalChange(entry: RowChangeEntry): Promise<void> {
  await enqueueOutbox(TABLE, entry.rowId, "update").catch(logAndReturn("queue an approval"));
  enqueueSync("other", entry);
}

/**
 * The id of the signed-in user, or the username if the session has no `userId`. Empty if nobody is
 * signed in, or if the `userId` is an empty text.
 */
function getSignedInId(): string {
  const { userId, username } = getSession() ?? {};
  return readText(userId ?? username).trim();
}

import { getDb, initDb, type Statements } from "../../base/db/database";
import { readName } from "../../base/reading";

export type MemberNames = ReadonlyMap<string, string>;

/**
 * By their ids, of those whom this device knows. Never fails: orders are paid and moved without names, too. Within a
 * transaction, pass its handle.
 */
export async function findMemberNames(
  ids: readonly (string | null | undefined)[],
  on?: Statements,
): Promise<MemberNames> {
  const wanted = [...new Set(ids.filter(Boolean))];
  if (wanted.length === 0) return new Map();
  try {
    if (!on) await initDb();
    const members = await (on ?? getDb()).query<{ id: string; name: string }>(
      `SELECT id, trim(memberName) AS name FROM ms_member
       WHERE id IN (SELECT value FROM json_each(?)) AND trim(memberName) <> ''`,
      [JSON.stringify(wanted)],
    );
    return new Map(members.map(({ id, name }) => [id, name]));
  } catch {
    return new Map();
  }
}

/** Whom an order names: its member, who gets the points, and whatever was typed. Empty without either. */
export function guestLine(
  { customer, memberId }: Partial<Record<"customer" | "memberId", string | null>>,
  names: MemberNames,
): string {
  const member = names.get(memberId ?? "") ?? memberId;
  return [...new Set([member, readName(customer)])].filter(Boolean).join(" · ");
}

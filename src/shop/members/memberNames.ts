import { getDb, initDb, type Statements } from "../../base/db/database";
import { readName } from "../../base/reading";

/** The names of members by their ids. */
export type MemberNames = ReadonlyMap<string, string>;

/**
 * Finds the names of members that are stored on this device. Never rejects, because orders can be
 * paid and moved without names, too. `on`: the transaction's handle, if called inside one.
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

/**
 * The name to show for an order: its member, the typed customer name, or both. Empty if it has
 * neither. If the member's name isn't known, their id is shown.
 */
export function guestNameOf(
  { customer, memberId }: Partial<Record<"customer" | "memberId", string | null>>,
  names: MemberNames,
): string {
  const member = names.get(memberId ?? "") ?? memberId;
  return [...new Set([member, readName(customer)])].filter(Boolean).join(" · ");
}

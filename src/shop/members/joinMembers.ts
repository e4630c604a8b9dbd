import type { MemberEntry } from "./memberList";
import { createNumberSearch } from "./mergeCustomers";

/** The stored members, and who a search of the backend has found. */
export function joinMembers(
  stored: readonly MemberEntry[],
  found: ReadonlyMap<string, MemberEntry>,
): MemberEntry[] {
  const ids = new Set(stored.map(({ id }) => id));
  return [
    ...stored.map((member) => {
      const { nama, noHp, email } = found.get(member.id) ?? member;
      return { ...member, nama, noHp, email };
    }),
    ...[...found.values()].filter(({ id }) => !ids.has(id)),
  ];
}

/**
 * By any part of name, phone number, e-mail address or id, as typed. The merchant may write "0812-0000-0101" for what a
 * guest says in one go: whoever isn't found by it would be registered again.
 */
export function createMemberFilter(members: readonly MemberEntry[]) {
  const texts = members.map(({ id, nama, noHp, email }) =>
    [nama, email, id, noHp].join("\n").toLowerCase(),
  );
  return (search: string): readonly MemberEntry[] => {
    if (search.trim() === "") return members;
    const wanted = search.toLowerCase();
    const hasNumber = createNumberSearch(search);
    return members.filter(({ noHp }, index) => texts[index]?.includes(wanted) || hasNumber(noHp));
  };
}

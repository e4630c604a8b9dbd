import type { MemberEntry } from "./memberList";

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

/** By any part of name, phone number, e-mail address or id, as typed. */
export function createMemberFilter(members: readonly MemberEntry[]) {
  const texts = members.map(({ id, nama, noHp, email }) =>
    [nama, email, id, noHp].join("\n").toLowerCase(),
  );
  return (search: string): readonly MemberEntry[] => {
    if (search.trim() === "") return members;
    const wanted = search.toLowerCase();
    return members.filter((_, index) => texts[index]?.includes(wanted));
  };
}

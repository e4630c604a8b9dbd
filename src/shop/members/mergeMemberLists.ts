import { createPhoneNumberMatcher } from "./matchCustomersToMembers";
import type { MemberEntry } from "./memberList";

/**
 * Joins the stored members with those that a search of the backend has found. A stored member gets
 * the name, phone number and email that were found.
 */
export function mergeMemberLists(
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
 * Returns a function that finds members by a part of their name, phone number, email or id.
 * Separators in phone numbers don't matter: "081200000101" finds "0812-0000-0101". Otherwise the
 * cashier might register a guest again. An empty search finds all members.
 */
export function createMemberSearch(members: readonly MemberEntry[]) {
  const texts = members.map(({ id, nama, noHp, email }) =>
    [nama, email, id, noHp].join("\n").toLowerCase(),
  );
  return (search: string): readonly MemberEntry[] => {
    if (search.trim() === "") return members;
    const wanted = search.toLowerCase();
    const hasNumber = createPhoneNumberMatcher(search);
    return members.filter(({ noHp }, index) => texts[index]?.includes(wanted) || hasNumber(noHp));
  };
}

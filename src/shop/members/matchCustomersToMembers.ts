import type { ServerCustomer } from "../../backend/api/merchantReads";
import {
  customerIdFromLocalKey,
  localMemberKeyForCustomer,
  parseCustomerId,
} from "./memberIdentity";
import { DEFAULT_TIER, type MemberEntry } from "./memberList";
import { canBeSameName } from "./sameName";

/**
 * The backend's customer ids by member id. The searches collect them during one visit to the
 * members screen.
 */
type CustomerIds = ReadonlyMap<string, number>;

/**
 * A customer of the backend, with their member on this device. `isNew`: the member isn't stored
 * yet.
 */
export type FoundMember = { member: MemberEntry; customerId: number; isNew: boolean };

/** Returns the backend's customer id of a member; null if it isn't known yet. */
export function customerIdOf(memberId: string, customerIds: CustomerIds): number | null {
  return customerIdFromLocalKey(memberId) ?? customerIds.get(memberId) ?? parseCustomerId(memberId);
}

/**
 * A key to compare phone numbers: their last nine digits, so that the country code doesn't matter.
 */
export function phoneKey(phone: string): string {
  const digits = digitsOf(phone);
  return digits.length < 7 ? digits : digits.slice(-9);
}

/** The characters that stand for hidden digits of a phone number. */
const HIDDEN_DIGITS = /[*•]+|[xX]{2,}|-{3,}/;
/**
 * The fewest digits that must be visible at the end of a hidden phone number. Fewer would fit too
 * many customers, and the first digits only show the operator.
 */
const MIN_SHOWN_DIGITS = 3;

/**
 * Whether a phone number with hidden digits, such as "0812****101", can be the same as a complete
 * one. False if both have hidden digits, or neither.
 */
function canBeSameHiddenNumber(one: string, other: string): boolean {
  const [masked, full] = HIDDEN_DIGITS.test(one) ? [one, other] : [other, one];
  if (!HIDDEN_DIGITS.test(masked) || HIDDEN_DIGITS.test(full)) return false;
  const parts = masked.split(HIDDEN_DIGITS);
  const [start, end] = [localPart(parts[0]), digitsOf(parts.at(-1))];
  const digits = localPart(full);
  const shown = start.length + end.length;
  return (
    end.length >= MIN_SHOWN_DIGITS &&
    shown < digits.length &&
    digits.startsWith(start) &&
    digits.endsWith(end)
  );
}

/** Matches a phone number or a part of one, with any separators. */
const TYPED_NUMBER = /^[\d\s()+.-]+$/;

/**
 * Returns a function that tells whether a phone number contains the typed one. Separators don't
 * matter, nor does the country code of a complete number. If the number has hidden digits, only the
 * visible ones are compared.
 */
export function createPhoneNumberMatcher(typed: string): (phone: string) => boolean {
  // Removes a leading zero, or the country code of a complete number, because the other number may
  // lack it.
  const wanted = TYPED_NUMBER.test(typed)
    ? digitsOf(typed).replace(/^(?:0|6[12](?=\d{7}))/, "")
    : "";
  return (phone) =>
    wanted !== "" && (digitsOf(phone).includes(wanted) || canBeSameHiddenNumber(phone, typed));
}

const digitsOf = (phone = "") => phone.replace(/\D/g, "");
/** The digits without the country code or the leading zero. */
const localPart = (phone = "") => digitsOf(phone).replace(/^(?:0|61|62)+/, "");

/**
 * Finds the member of each customer, or creates a new entry that isn't stored yet. Leaves out
 * customers without a name. A member whose customer id isn't known is found by phone number or
 * email. Relatives may share these, and the customer would then pay from a relative's deposit. So
 * the names must fit as well: an equal name comes first, then a shortened one (`canBeSameName`)
 * that no other customer has. A phone number with hidden digits only counts if the names are equal.
 */
export function matchCustomersToMembers(
  members: readonly MemberEntry[],
  customers: readonly ServerCustomer[],
  customerIds: CustomerIds,
): FoundMember[] {
  const byCustomer = new Map<number, MemberEntry>();
  const byContact = new Map<string, MemberEntry[]>();
  const byName = new Map<string, MemberEntry[]>();
  for (const member of members) {
    const id = customerIdOf(member.id, customerIds);
    if (id !== null) byCustomer.set(id, byCustomer.get(id) ?? member);
    else {
      const name = nameKey(member.nama);
      addToList(byName, name, member);
      for (const contact of contactsOf(member.noHp, member.email))
        addToList(byContact, contact, member);
    }
  }
  const customerNames = new Set(customers.map(({ name }) => nameKey(name)));
  const matchedIds = new Set<string>();
  const found = new Map<number, FoundMember>();
  /**
   * Finds a member with the same name and a phone number that fits the visible digits. Returns
   * undefined if there is none, or if several members or customers fit.
   */
  const findByHiddenNumber = ({ name, phone }: ServerCustomer): MemberEntry | undefined => {
    const matches = (byName.get(nameKey(name)) ?? []).filter(
      (each) => !matchedIds.has(each.id) && canBeSameHiddenNumber(each.noHp, phone),
    );
    const [member, other] = matches;
    const hasSameMatch = (each: ServerCustomer) =>
      nameKey(each.name) === nameKey(name) &&
      each.phone !== phone &&
      canBeSameHiddenNumber(member?.noHp ?? "", each.phone);
    return other || customers.some(hasSameMatch) ? undefined : member;
  };
  for (const customer of customers) {
    const { id: customerId, pointsBalance: poin } = customer;
    const key = localMemberKeyForCustomer(customerId);
    const [nama = "", noHp = "", email = ""] = [customer.name, customer.phone, customer.email].map(
      (text) => text.trim(),
    );
    if (!key || nama === "" || found.has(customerId)) continue;
    const isNamesake = ({ nama: own }: MemberEntry) => nameKey(own) === nameKey(nama);
    const isCandidate = (each: MemberEntry) =>
      !matchedIds.has(each.id) &&
      (isNamesake(each) ||
        (!customerNames.has(nameKey(each.nama)) && canBeSameName(each.nama, nama)));
    const withSameContact = contactsOf(noHp, email)
      .flatMap((contact) => byContact.get(contact) ?? [])
      .filter(isCandidate);
    const member =
      byCustomer.get(customerId) ??
      withSameContact.find(isNamesake) ??
      findByHiddenNumber(customer) ??
      withSameContact[0];
    if (member) matchedIds.add(member.id);
    found.set(customerId, {
      customerId,
      isNew: !member,
      member: member
        ? {
            ...member,
            nama,
            noHp: (HIDDEN_DIGITS.test(noHp) && member.noHp) || noHp || member.noHp,
            email: email || member.email,
            poin,
          }
        : { id: key, nama, noHp, email, tipe: DEFAULT_TIER, saldo: 0, poin },
    });
  }
  return [...found.values()];
}

function addToList(lists: Map<string, MemberEntry[]>, key: string, member: MemberEntry): void {
  const list = lists.get(key);
  if (list) list.push(member);
  else lists.set(key, [member]);
}

const nameKey = (name: string) => name.trim().toLowerCase();

function contactsOf(phone: string, email: string): string[] {
  return [phoneKey(phone), email.trim().toLowerCase()].filter(Boolean);
}

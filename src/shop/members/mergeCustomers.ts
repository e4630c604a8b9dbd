import type { ServerCustomer } from "../../backend/api/merchantReads";
import {
  customerIdFromLocalKey,
  localMemberKeyForCustomer,
  parseCustomerId,
} from "./memberIdentity";
import { type MemberEntry, PLAIN_TIER } from "./memberList";
import { isSameName } from "./sameName";

/** Which customers the members are whose ids don't say it, as the searches of one visit have shown. */
type KnownCustomers = ReadonlyMap<string, number>;

/** A customer of the backend, and the member who they are here. */
export type FoundMember = { member: MemberEntry; customerId: number; isNew: boolean };

/** The backend's number of a member; null for one whom it has not been asked about yet. */
export function customerIdOf(memberId: string, known: KnownCustomers): number | null {
  return customerIdFromLocalKey(memberId) ?? known.get(memberId) ?? parseCustomerId(memberId);
}

/** Phone numbers are the same when their last digits are, with a country code or without. */
export function phoneKey(phone: string): string {
  const digits = digitsOf(phone);
  return digits.length < 7 ? digits : digits.slice(-9);
}

/** What stands for digits that nobody is to read. */
const HIDDEN = /[*•]+|[xX]{2,}|-{3,}/;
/** Fewer than these at the end are the same for too many people, and the beginning names only the operator. */
const LEAST_SHOWN = 3;

/** Whether one of the numbers is the other with some of its digits hidden. */
function isSameButHidden(one: string, other: string): boolean {
  const [masked, full] = HIDDEN.test(one) ? [one, other] : [other, one];
  if (!HIDDEN.test(masked) || HIDDEN.test(full)) return false;
  const parts = masked.split(HIDDEN);
  const [start, end] = [localPart(parts[0]), digitsOf(parts.at(-1))];
  const digits = localPart(full);
  const shown = start.length + end.length;
  return (
    end.length >= LEAST_SHOWN &&
    shown < digits.length &&
    digits.startsWith(start) &&
    digits.endsWith(end)
  );
}

/** What people type of a phone number, however they divide it. */
const TYPED = /^[\d\s()+.-]+$/;

/** Finds what was typed of a phone number, in whatever way both are written. */
export function createNumberSearch(typed: string): (phone: string) => boolean {
  // Without what others leave out: the zero, or the country's code before a whole number.
  const wanted = TYPED.test(typed) ? digitsOf(typed).replace(/^(?:0|6[12](?=\d{7}))/, "") : "";
  return (phone) =>
    wanted !== "" && (digitsOf(phone).includes(wanted) || isSameButHidden(phone, typed));
}

const digitsOf = (phone = "") => phone.replace(/\D/g, "");
/** Without the country's code, or the zero in its place. */
const localPart = (phone = "") => digitsOf(phone).replace(/^(?:0|61|62)+/, "");

/**
 * Who the found customers are among the members. Families share a phone number or an address, and a name too, so these
 * lead only to somebody who is no other customer, who bears no other customer's name, and whose own is this one, maybe
 * shortened: else he would pay from his wife's deposit. Whoever bears the very name comes first. A number of which some
 * digits are hidden says less, and leads only to somebody of the same name.
 */
export function mergeCustomers(
  members: readonly MemberEntry[],
  customers: readonly ServerCustomer[],
  known: KnownCustomers,
): FoundMember[] {
  const byCustomer = new Map<number, MemberEntry>();
  const byContact = new Map<string, MemberEntry[]>();
  const byName = new Map<string, MemberEntry[]>();
  for (const member of members) {
    const id = customerIdOf(member.id, known);
    if (id !== null) byCustomer.set(id, byCustomer.get(id) ?? member);
    else {
      const name = nameKey(member.nama);
      addTo(byName, name, member);
      for (const contact of contactsOf(member.noHp, member.email))
        addTo(byContact, contact, member);
    }
  }
  const names = new Set(customers.map(({ name }) => nameKey(name)));
  const taken = new Set<string>();
  const found = new Map<number, FoundMember>();
  /** Where the digits that are shown fit several people, nobody can tell. */
  const findHidden = ({ name, phone }: ServerCustomer): MemberEntry | undefined => {
    const fits = (byName.get(nameKey(name)) ?? []).filter(
      (each) => !taken.has(each.id) && isSameButHidden(each.noHp, phone),
    );
    const [member, other] = fits;
    const isAnothers = (each: ServerCustomer) =>
      nameKey(each.name) === nameKey(name) &&
      each.phone !== phone &&
      isSameButHidden(member?.noHp ?? "", each.phone);
    return other || customers.some(isAnothers) ? undefined : member;
  };
  for (const customer of customers) {
    const { id: customerId, pointsBalance: poin } = customer;
    const key = localMemberKeyForCustomer(customerId);
    const [nama = "", noHp = "", email = ""] = [customer.name, customer.phone, customer.email].map(
      (text) => text.trim(),
    );
    if (!key || nama === "" || found.has(customerId)) continue;
    const isNamesake = ({ nama: own }: MemberEntry) => nameKey(own) === nameKey(nama);
    const isFree = (each: MemberEntry) =>
      !taken.has(each.id) &&
      (isNamesake(each) || (!names.has(nameKey(each.nama)) && isSameName(each.nama, nama)));
    const reached = contactsOf(noHp, email)
      .flatMap((contact) => byContact.get(contact) ?? [])
      .filter(isFree);
    const member =
      byCustomer.get(customerId) ?? reached.find(isNamesake) ?? findHidden(customer) ?? reached[0];
    if (member) taken.add(member.id);
    found.set(customerId, {
      customerId,
      isNew: !member,
      member: member
        ? {
            ...member,
            nama,
            noHp: (HIDDEN.test(noHp) && member.noHp) || noHp || member.noHp,
            email: email || member.email,
            poin,
          }
        : { id: key, nama, noHp, email, tipe: PLAIN_TIER, saldo: 0, poin },
    });
  }
  return [...found.values()];
}

function addTo(lists: Map<string, MemberEntry[]>, key: string, member: MemberEntry): void {
  const list = lists.get(key);
  if (list) list.push(member);
  else lists.set(key, [member]);
}

const nameKey = (name: string) => name.trim().toLowerCase();

function contactsOf(phone: string, email: string): string[] {
  return [phoneKey(phone), email.trim().toLowerCase()].filter(Boolean);
}

import type { ServerCustomer } from "../../backend/api/merchantReads";
import {
  customerIdFromLocalKey,
  localMemberKeyForCustomer,
  parseCustomerId,
} from "./memberIdentity";
import { type MemberEntry, PLAIN_TIER } from "./memberList";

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
  const digits = phone.replace(/\D/g, "");
  return digits.length < 7 ? digits : digits.slice(-9);
}

/**
 * Who the found customers are among the members. Families share a phone number or an address, so these lead
 * only to somebody who is no other customer, who bears no other customer's name, and shares a word of it with
 * this one.
 */
export function mergeCustomers(
  members: readonly MemberEntry[],
  customers: readonly ServerCustomer[],
  known: KnownCustomers,
): FoundMember[] {
  const byCustomer = new Map<number, MemberEntry>();
  const byContact = new Map<string, MemberEntry[]>();
  for (const member of members) {
    const id = customerIdOf(member.id, known);
    if (id !== null) byCustomer.set(id, byCustomer.get(id) ?? member);
    else {
      for (const contact of contactsOf(member.noHp, member.email)) {
        byContact.set(contact, [...(byContact.get(contact) ?? []), member]);
      }
    }
  }
  const names = new Set(customers.map(({ name }) => nameKey(name)));
  const taken = new Set<string>();
  const found = new Map<number, FoundMember>();
  for (const customer of customers) {
    const { id: customerId, pointsBalance: poin } = customer;
    const key = localMemberKeyForCustomer(customerId);
    const [nama = "", noHp = "", email = ""] = [customer.name, customer.phone, customer.email].map(
      (text) => text.trim(),
    );
    if (!key || nama === "" || found.has(customerId)) continue;
    const isFree = ({ id, nama: own }: MemberEntry) =>
      !taken.has(id) &&
      (nameKey(own) === nameKey(nama) || !names.has(nameKey(own))) &&
      wordsOf(own).some((word) => wordsOf(nama).includes(word));
    const member =
      byCustomer.get(customerId) ??
      contactsOf(noHp, email)
        .flatMap((contact) => byContact.get(contact) ?? [])
        .find(isFree);
    if (member) taken.add(member.id);
    found.set(customerId, {
      customerId,
      isNew: !member,
      member: member
        ? { ...member, nama, noHp: noHp || member.noHp, email: email || member.email, poin }
        : { id: key, nama, noHp, email, tipe: PLAIN_TIER, saldo: 0, poin },
    });
  }
  return [...found.values()];
}

const nameKey = (name: string) => name.trim().toLowerCase();
const wordsOf = (name: string): string[] => nameKey(name).match(/[\p{L}\p{N}]+/gu) ?? [];

function contactsOf(phone: string, email: string): string[] {
  return [phoneKey(phone), email.trim().toLowerCase()].filter(Boolean);
}

import { type ServerCustomer, searchServerCustomers } from "../../backend/api/merchantReads";
import { initDb, withPullTransaction } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { logAndReturn } from "../../base/failures";
import { type FoundMember, matchCustomersToMembers, phoneKey } from "./matchCustomersToMembers";
import { loadMembersFromSqlite, type MemberEntry } from "./memberList";
import { savePoints } from "./points";

/**
 * Searches the backend's customers, and returns their members. Stores new members on this device,
 * and changed points and email addresses of known ones. Adds the customer ids to `known`, by member
 * id. Never rejects.
 */
export async function mergeServerCustomers(
  text: string,
  known: Map<string, number>,
): Promise<MemberEntry[]> {
  const customers = await findCustomers(text);
  if (customers.length === 0) return [];
  const members = await loadMembersFromSqlite().catch(() => []);
  const found = matchCustomersToMembers(members, customers, known);
  for (const { member, customerId } of found) known.set(member.id, customerId);
  const emails = new Map(members.map(({ id, email }) => [id, email]));
  await storeFoundMembers(
    found.filter(({ member, isNew }) => isNew || member.email !== emails.get(member.id)),
  ).catch(logAndReturn("store found members"));
  const entries = found.map(({ member }) => member);
  await savePoints(entries);
  return entries;
}

/** The number of digits that a complete phone number has at least. */
const MIN_NUMBER_DIGITS = 9;

/**
 * Searches the backend's customers. The backend may compare phone numbers as they are written, with
 * spaces and dashes. So if nobody is found by a complete number, this searches for its last four
 * digits, and returns the customers whose number has the same digits.
 */
async function findCustomers(text: string): Promise<ServerCustomer[]> {
  const answer = await searchServerCustomers(text, 20);
  if (!answer.ok) return [];
  const number = phoneKey(text);
  if (answer.data.length > 0 || number.length < MIN_NUMBER_DIGITS) return answer.data;
  const similar = await searchServerCustomers(number.slice(-4), 50);
  return similar.ok ? similar.data.filter(({ phone }) => phoneKey(phone) === number) : [];
}

/**
 * Stores new members, and changed email addresses of the others. New members get an old `syncDate`,
 * so that the next pull sets their balance.
 */
async function storeFoundMembers(found: readonly FoundMember[]): Promise<void> {
  if (found.length === 0) return;
  await initDb();
  await withPullTransaction(async (tx) => {
    for (const { member, isNew } of found) {
      const { id, nama, noHp, email } = member;
      if (isNew) {
        const contact = { phone: noHp || null, email: email || null };
        const row = { id, memberName: nama, ...contact, depositBalance: 0, syncDate: OLDEST_DATE };
        await insertRecords(tx, "ms_member", [row], { or: "IGNORE" });
      } else {
        await tx.run("UPDATE ms_member SET email = ? WHERE id = ?", [email, id]);
      }
    }
  });
}

/** An old date: any balance that the backend sends is newer. */
const OLDEST_DATE = new Date(0).toISOString();

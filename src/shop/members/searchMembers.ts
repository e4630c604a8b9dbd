import { type ServerCustomer, searchServerCustomers } from "../../backend/api/merchantReads";
import { initDb, takeIn } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { noteFailure } from "../../base/failures";
import { loadMembersFromSqlite, type MemberEntry } from "./memberList";
import { type FoundMember, mergeCustomers, phoneKey } from "./mergeCustomers";
import { keepPoints } from "./points";

/**
 * Asks the backend for customers, and makes members of those who are none yet. `known` learns who is who.
 * Never fails; empty when nobody was found.
 */
export async function mergeServerCustomers(
  text: string,
  known: Map<string, number>,
): Promise<MemberEntry[]> {
  const customers = await findCustomers(text);
  if (customers.length === 0) return [];
  const members = await loadMembersFromSqlite().catch(() => []);
  const found = mergeCustomers(members, customers, known);
  for (const { member, customerId } of found) known.set(member.id, customerId);
  const emails = new Map(members.map(({ id, email }) => [id, email]));
  await storeFound(
    found.filter(({ member, isNew }) => isNew || member.email !== emails.get(member.id)),
  ).catch(noteFailure("keep members that were found"));
  const entries = found.map(({ member }) => member);
  await keepPoints(entries);
  return entries;
}

/** Of fewer digits, it is a part of one. */
const WHOLE_NUMBER = 9;

/**
 * The backend may find a number only as the merchant has written it. However he divides it, its last digits mostly stand
 * together, and among those who have them the device finds the number itself.
 */
async function findCustomers(text: string): Promise<ServerCustomer[]> {
  const answer = await searchServerCustomers(text, 20);
  if (!answer.ok) return [];
  const number = phoneKey(text);
  if (answer.data.length > 0 || number.length < WHOLE_NUMBER) return answer.data;
  const alike = await searchServerCustomers(number.slice(-4), 50);
  return alike.ok ? alike.data.filter(({ phone }) => phoneKey(phone) === number) : [];
}

/** With a time stamp, as the backend knows them: what it says of their balances holds. */
async function storeFound(found: readonly FoundMember[]): Promise<void> {
  if (found.length === 0) return;
  await initDb();
  await takeIn(async (tx) => {
    for (const { member, isNew } of found) {
      const { id, nama, noHp, email } = member;
      if (isNew) {
        const contact = { phone: noHp || null, email: email || null };
        const row = { id, memberName: nama, ...contact, depositBalance: 0, syncDate: EVER };
        await insertRecords(tx, "ms_member", [row], { or: "IGNORE" });
      } else {
        await tx.run("UPDATE ms_member SET email = ? WHERE id = ?", [email, id]);
      }
    }
  });
}

/** Any balance that the backend tells is newer than the one that nobody has told. */
const EVER = new Date(0).toISOString();

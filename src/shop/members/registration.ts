import { ApiPath } from "../../backend/api/apiPath";
import { askInTime } from "../../backend/api/wire";
import { createRowNotes, type RowNotes } from "../../backend/outbox/rowNotes";
import { initDb, type Statements, withTransaction } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { isValidEmail } from "../../base/emailAddress";
import { tr } from "../../base/i18n/lookup";
import { tillBlockText } from "../drawer/tillBlock";
import { type MemberEntry, PLAIN_TIER } from "./memberList";

type NewMember = { name: string; phone: string; email: string };

/**
 * Makes somebody a member, here at once and at the backend when it can be reached. A text says why not;
 * null: name or phone are missing.
 */
export async function saveMember(
  ...[name, phone, email]: [name: string, phone: string, email: string]
): Promise<MemberEntry | string | null> {
  const block = await tillBlockText();
  if (block) return block;
  if (email.trim() && !isValidEmail(email)) return tr("mem_email_bad");
  const member = { name: name.trim(), phone: phone.trim(), email: email.trim() };
  if (!member.name || !member.phone) return null;
  let id: string;
  try {
    await initDb();
    id = await persistMember(member);
  } catch {
    return tr("shift_db_error");
  }
  const { name: nama, phone: noHp } = member;
  return { id, nama, noHp, email: member.email, tipe: PLAIN_TIER, saldo: 0, poin: 0 };
}

const IDS = 1_000_000;

async function storeMember(
  { name, phone, email }: NewMember,
  notes: RowNotes,
  tx: Statements,
): Promise<string> {
  // The clock's last digits come again every quarter of an hour.
  for (let number = Date.now() % IDS; ; number = (number + 1) % IDS) {
    const id = `M${String(number).padStart(6, "0")}`;
    const row = { id, memberName: name, phone, email: email || null, depositBalance: 0 };
    if ((await insertRecords(tx, "ms_member", [row], { or: "IGNORE" })) === 0) continue;
    await notes.add("ms_member", id, "insert");
    // Their balance is the backend's matter from the beginning.
    await tx.run("UPDATE ms_member SET syncDate = ? WHERE id = ?", [new Date(0).toISOString(), id]);
    return id;
  }
}

/** Tells the backend now, and once more through the outbox: it knows them by their id. Gives the id. */
async function persistMember(member: NewMember): Promise<string> {
  const { name, phone, email } = member;
  const { told, notes } = await withTransaction(async (tx) => {
    const notes = createRowNotes(tx);
    const memberId = await storeMember(member, notes, tx);
    const told = { memberId, name, phone, ...(email && { email }) };
    await notes.owe("other", { kind: "member-register", ...told });
    return { told, notes };
  });
  notes.queue();
  void askInTime(ApiPath.registerMember, { body: told });
  return told.memberId;
}

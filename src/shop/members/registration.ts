import { ApiPath } from "../../backend/api/apiPath";
import { askInTime } from "../../backend/api/wire";
import { enqueueOutboxPhysical } from "../../backend/outbox/changedRows";
import { enqueueSync, persistOutbox } from "../../backend/outbox/outbox";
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
    id = await withTransaction((tx) => storeMember(member, tx));
  } catch {
    return tr("shift_db_error");
  }
  await persistMember(id, member);
  const { name: nama, phone: noHp } = member;
  return { id, nama, noHp, email: member.email, tipe: PLAIN_TIER, saldo: 0, poin: 0 };
}

const IDS = 1_000_000;

async function storeMember({ name, phone, email }: NewMember, tx: Statements): Promise<string> {
  // The clock's last digits come again every quarter of an hour.
  for (let number = Date.now() % IDS; ; number = (number + 1) % IDS) {
    const id = `M${String(number).padStart(6, "0")}`;
    const row = { id, memberName: name, phone, email: email || null, depositBalance: 0 };
    if ((await insertRecords(tx, "ms_member", [row], { or: "IGNORE" })) === 0) continue;
    await enqueueOutboxPhysical("ms_member", id, "insert", tx);
    // Their balance is the backend's matter from the beginning.
    await tx.run("UPDATE ms_member SET syncDate = ? WHERE id = ?", [new Date(0).toISOString(), id]);
    return id;
  }
}

/** Tells the backend now, and once more through the outbox: it knows them by their id. Never fails. */
async function persistMember(memberId: string, { name, phone, email }: NewMember): Promise<void> {
  const member = { memberId, name, phone, ...(email && { email }) };
  enqueueSync("other", { kind: "member-register", ...member });
  await persistOutbox();
  void askInTime(ApiPath.registerMember, { body: member });
}

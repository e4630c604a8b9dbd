import { ApiPath } from "../../backend/api/apiPath";
import { requestWithShortTimeout } from "../../backend/api/requestResult";
import {
  createTransactionOutbox,
  type TransactionOutbox,
} from "../../backend/outbox/transactionOutbox";
import { initDb, type Statements, withTransaction } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { isValidEmail } from "../../base/emailAddress";
import { tr } from "../../base/i18n/lookup";
import { tillBlockText } from "../drawer/tillBlock";
import { DEFAULT_TIER, type MemberEntry } from "./memberList";

type NewMember = { name: string; phone: string; email: string };

/**
 * Registers a new member on this device, and returns the member without waiting for the backend,
 * which gets the registration afterwards. If the member can't be registered, returns a message for
 * the cashier instead, or null if the name or the phone number is missing.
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
  return { id, nama, noHp, email: member.email, tipe: DEFAULT_TIER, saldo: 0, poin: 0 };
}

const ID_COUNT = 1_000_000;

async function insertWithFreeId(
  { name, phone, email }: NewMember,
  outbox: TransactionOutbox,
  tx: Statements,
): Promise<string> {
  // These digits of the clock repeat every 17 minutes, so the id may be in use already. Then the
  // next free one is taken.
  for (let number = Date.now() % ID_COUNT; ; number = (number + 1) % ID_COUNT) {
    const id = `M${String(number).padStart(6, "0")}`;
    const row = { id, memberName: name, phone, email: email || null, depositBalance: 0 };
    if ((await insertRecords(tx, "ms_member", [row], { or: "IGNORE" })) === 0) continue;
    await outbox.add("ms_member", id, "insert");
    // This old date lets any pull set the member's balance: only the backend decides about it.
    await tx.run("UPDATE ms_member SET syncDate = ? WHERE id = ?", [new Date(0).toISOString(), id]);
    return id;
  }
}

/**
 * Stores a new member and returns the id. The registration is sent directly and is also queued. The
 * backend recognises the member by the id, so it registers them once.
 */
function persistMember(member: NewMember): Promise<string> {
  const { name, phone, email } = member;
  return withTransaction(async (tx) => {
    const outbox = createTransactionOutbox(tx);
    const memberId = await insertWithFreeId(member, outbox, tx);
    const body = { memberId, name, phone, ...(email && { email }) };
    await outbox.addEntry("other", { kind: "member-register", ...body });
    tx.afterCommit(() => requestWithShortTimeout(ApiPath.registerMember, { body }));
    return memberId;
  });
}

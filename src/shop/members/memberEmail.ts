import { initDb, queryFirst } from "../../base/db/database";

/**
 * Returns the member's email address. Empty if this device has none, or if the database can't be
 * read.
 */
export async function findMemberEmail(memberId: string): Promise<string> {
  try {
    await initDb();
    const member = await queryFirst<{ email: string | null }>(
      "SELECT email FROM ms_member WHERE id = ?",
      [memberId.trim()],
    );
    return member?.email?.trim() ?? "";
  } catch {
    return "";
  }
}

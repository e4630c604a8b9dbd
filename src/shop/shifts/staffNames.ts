import { initDb, queryFirst } from "../../base/db/database";
import { getSession, getSessionUserId } from "../../session/session";
import { loadKnownName } from "../../staff/signIn/localUser";

/** Returns the user's name as it is shown; the id if the name isn't known. */
export async function holderName(userId: string): Promise<string> {
  if (userId === getSessionUserId()) return getSession()?.name || userId;
  const storedName = await loadKnownName(userId);
  if (storedName) return storedName;
  try {
    await initDb();
    const user = await queryFirst<{ username: string | null }>(
      "SELECT username FROM ms_posuser WHERE id = ?",
      [userId],
    );
    return user?.username || userId;
  } catch {
    return userId;
  }
}

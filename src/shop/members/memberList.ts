import { ApiPath } from "../../backend/api/apiPath";
import { pullList } from "../../backend/api/pullList";
import { initDb, query } from "../../base/db/database";
import { firstNonNull, type JsonRecord, readCount, readName, readText } from "../../base/reading";
import { loadPoints, loadTiers, savePoints, saveTiers } from "./points";

/** A member in the member list. */
export type MemberEntry = {
  id: string;
  nama: string;
  noHp: string;
  email: string;
  /** The member's tier as the backend last sent it; "Regular" until then. */
  tipe: string;
  saldo: number;
  poin: number;
};

export const DEFAULT_TIER = "Regular";

/**
 * Loads the members that are stored on this device, sorted by name. Rejects if they can't be read.
 */
export async function loadMembersFromSqlite(): Promise<MemberEntry[]> {
  await initDb();
  const [rows, points, tiers] = await Promise.all([
    query<JsonRecord>(
      "SELECT id, memberName, phone, email, depositBalance FROM ms_member ORDER BY memberName",
    ),
    loadPoints(),
    loadTiers(),
  ]);
  return rows.flatMap((row) => {
    const [id = "", nama = "", noHp = "", email = ""] = [
      row.id,
      row.memberName,
      row.phone,
      row.email,
    ].map(readName);
    if (id === "" || nama === "") return [];
    const saldo = readCount(row.depositBalance);
    const tipe = readText(tiers[id]) || DEFAULT_TIER;
    return [{ id, nama, noHp, email, tipe, saldo, poin: readCount(points[id]) }];
  });
}

/**
 * Fetches the members from the backend, and stores their points and tiers on this device. Returns
 * an empty list without an answer. Never rejects.
 */
export async function loadServerMembers(): Promise<MemberEntry[]> {
  const keys = ["memberId", "id", "name", "memberName", "phone"];
  const list = await pullList({ path: ApiPath.pullMember, keys });
  if (!list) return [];
  const members = list.rows.flatMap((item, index) => {
    const id = readText(item.memberId).trim() || readText(item.id).trim();
    const nama = readName(readText(item.name) || item.memberName);
    if (nama === "") return [];
    return [
      {
        id: id || `M${String(index + 1).padStart(3, "0")}`,
        nama,
        noHp: readText(item.phone),
        email: readText(item.email),
        tipe: tierName(readText(item.tier)),
        saldo: readCount(firstNonNull(item, "balance", "depositBalance")),
        poin: readCount(item.points),
      },
    ];
  });
  await Promise.all([savePoints(members), saveTiers(members)]);
  return members;
}

/** The tier as it is shown: "GOLD" becomes "Gold". */
function tierName(tier: string): string {
  return tier === "" ? DEFAULT_TIER : tier.charAt(0).toUpperCase() + tier.slice(1).toLowerCase();
}

import { ApiPath } from "../../backend/api/apiPath";
import { askInTime } from "../../backend/api/wire";
import { initDb, query } from "../../base/db/database";
import {
  firstNonNull,
  type JsonRecord,
  readCount,
  readList,
  readRecord,
  readText,
} from "../../base/reading";
import { keepPoints, keepTiers, loadPoints, loadTiers } from "./points";

/** A member as the screen lists them. */
export type MemberEntry = {
  id: string;
  nama: string;
  noHp: string;
  email: string;
  /** As the backend last said; "Regular" until then. */
  tipe: string;
  saldo: number;
  poin: number;
};

export const PLAIN_TIER = "Regular";

/** All members that the device knows, by name. Rejects when they can't be read. */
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
    ].map((value) => readText(value).trim());
    if (id === "" || nama === "") return [];
    const saldo = readCount(row.depositBalance);
    const tipe = readText(tiers[id]) || PLAIN_TIER;
    return [{ id, nama, noHp, email, tipe, saldo, poin: readCount(points[id]) }];
  });
}

/** What the backend says of its members. Their tiers and points stand nowhere else, and are kept. Never fails. */
export async function loadServerMembers(): Promise<MemberEntry[]> {
  const answer = await askInTime(ApiPath.pullMember, { method: "GET" });
  if (answer.is !== "taken") return [];
  const items = readList(readRecord(answer.data).items).map(readRecord);
  const members = items.flatMap((item, index) => {
    const id = readText(item.memberId).trim() || readText(item.id).trim();
    const nama = (readText(item.name) || readText(item.memberName)).trim();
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
  await Promise.all([keepPoints(members), keepTiers(members)]);
  return members;
}

/** "GOLD" is "Gold". */
function tierName(tier: string): string {
  return tier === "" ? PLAIN_TIER : tier.charAt(0).toUpperCase() + tier.slice(1).toLowerCase();
}

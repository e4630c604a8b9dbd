import type { MemberEntry } from "../../shop/members/memberList";

/**
 * Hides the middle digits of a phone number, because guests may see the screen. If the number has
 * eight digits or fewer, all of them stay readable.
 */
function maskPhone(phone: string): string {
  const digits = phone.replace(/\D/g, "");
  return digits.length < 7 ? phone : `${digits.slice(0, 4)}---${digits.slice(-4)}`;
}

/** The member's id and masked phone number: "MC101 - 0812---0101". */
export function idAndPhone({ id, noHp }: MemberEntry): string {
  return noHp ? `${id} - ${maskPhone(noHp)}` : id;
}

export function tierLine({ tipe }: MemberEntry): string {
  return `${tipe} Member${tipe === "Gold" ? " ★" : ""}`;
}

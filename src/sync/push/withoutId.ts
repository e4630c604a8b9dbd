import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { getLang, type Lang } from "../../base/i18n/language";
import { noteFailed } from "./pushOutcome";

/**
 * What the backend has taken without saying under which id. The same key may bring the id with the next run;
 * after three times it counts as sent, and its note tells what the merchant never hears of.
 */

const MAX_TIMES = 3;

const NOTES = {
  again: {
    id: "Server tidak menyebut nomornya - ditanya lagi pada push berikutnya.",
    en: "The server didn't say its number - asked again with the next push.",
  },
  order: {
    id: "Server tidak menyebut nomor order ini: pembayarannya tidak bisa dilaporkan, catat sendiri di server.",
    en: "The server never said this order's number: its payment can't be reported, book it there by hand.",
  },
  drawer: {
    id: "Server tidak menyebut nomor laci kas ini: uang masuk, keluar dan hitungannya tidak bisa dilaporkan, catat sendiri di server.",
    en: "The server never said this drawer's number: its cash movements and count can't be reported, book them there by hand.",
  },
} satisfies Record<string, Record<Lang, string>>;

/** For people: what can't be reported of something that has no id. */
export const lossWithoutId = (what: "order" | "drawer"): string => NOTES[what][getLang()];

/** Counts one more time, and gives false after the last. */
export function isAskedAgain(item: OutboxItem): boolean {
  item.takenWithoutId = (item.takenWithoutId ?? 0) + 1;
  if (item.takenWithoutId >= MAX_TIMES) return false;
  noteFailed(item, NOTES.again[getLang()]);
  return true;
}

import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { TextKey } from "../../base/i18n/lookup";
import type { TableState } from "../../shop/tables/tableStates";
import { colors } from "../../ui/theme";

/** The name and the colours of each table state. */
export const TABLE_STATE_LOOKS = {
  kosong: { key: "tbl.stKosong", ground: colors.paleGreen, accent: colors.green },
  terisi: { key: "tbl.stTerisi", ground: colors.paleRed, accent: colors.red },
  dipesan: { key: "tbl.stDipesan", ground: colors.paleOrange, accent: colors.orange },
  gabung: { key: "tbl.stGabung", ground: colors.paleBlue, accent: colors.navy },
} as const satisfies Record<TableState, { key: TextKey; ground: string; accent: string }>;

/**
 * The state as it is shown after a table's number. "(kosong)" for a free table and "(terisi)" for
 * an occupied one are the same in every language.
 */
export function tableStateNote(state: TableState, t: Translate): string {
  if (state === "dipesan") return `(${t("tbl.stDipesan").toLowerCase()})`;
  return state === "kosong" ? "(kosong)" : "(terisi)";
}

export const ALL_SECTIONS = "Semua";

const SECTION_KEYS: Readonly<Record<string, TextKey>> = {
  [ALL_SECTIONS]: "tmr_sec_semua",
  Dalam: "tmr_sec_dalam",
  Teras: "tmr_sec_teras",
  VIP: "tmr_sec_vip",
};

type Translate = (key: TextKey) => string;

/** Translates the name of a built-in section. Returns a section of the merchant's own as it is. */
export function sectionName(section: string, t: Translate): string {
  const key = SECTION_KEYS[section];
  return key ? t(key) : section;
}

export const seatsText = (n: number, t: Translate) => fillPlaceholders(t("tbl_cap_pax"), { n });

/** Formats minutes as "45 min", "1 hr 15 min" or "2 hr". */
export function formatMinutes(minutes: number, t: Translate): string {
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60];
  const restText = `${rest} ${t("tbl.min")}`;
  if (hours === 0) return restText;
  return `${hours} ${t("tbl.hour")}${rest === 0 ? "" : ` ${restText}`}`;
}

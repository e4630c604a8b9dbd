import { askToGoOn } from "../../base/alerts";
import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";
import type { TargetTable } from "../../shop/orders/openTables";
import { STATE_LOOKS } from "./tableWords";

/** Whether guests are to be given the table: others may sit there, or have reserved it. */
export async function askAboutTable({ number, state }: TargetTable): Promise<boolean> {
  if (state === "kosong") return true;
  const words = { no: number, state: tr(STATE_LOOKS[state].key).toLowerCase() };
  return askToGoOn(fill(tr("tbl_ask_title"), words), tr("tbl_ask_anyway"), tr("tbl_ask_go"));
}

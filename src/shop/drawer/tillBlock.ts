import { tr } from "../../base/i18n/lookup";
import { getBranchId } from "../../session/binding";
import { getShiftBlockKind } from "./shiftGuard";

/** Why no money may be taken here now, in words; the empty text when it may. */
export async function tillBlockText(): Promise<string> {
  if (getBranchId().trim() === "") return tr("terminal_unbound_hint");
  const kind = await getShiftBlockKind();
  if (kind === null) return "";
  return kind === "db-error" ? tr("shift_db_error") : shiftClosedText();
}

export function shiftClosedText(): string {
  return `${tr("dash_shift_closed")} - ${tr("shf_open_btn")}`;
}

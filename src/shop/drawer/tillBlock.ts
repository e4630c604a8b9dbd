import { tr } from "../../base/i18n/lookup";
import { getBranchId } from "../../session/binding";
import { getShiftBlockKind } from "./shiftGuard";

/**
 * The message that says why this device can't take money: it has no branch, or no open shift was
 * found. Empty if it has both.
 */
export async function tillBlockText(): Promise<string> {
  if (getBranchId().trim() === "") return tr("terminal_unbound_hint");
  const kind = await getShiftBlockKind();
  if (kind === null) return "";
  return kind === "db-error" ? tr("shift_db_error") : shiftClosedText();
}

export function shiftClosedText(): string {
  return `${tr("dash_shift_closed")} - ${tr("shf_open_btn")}`;
}

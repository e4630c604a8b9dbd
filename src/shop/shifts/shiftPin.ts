import type { TextKey } from "../../base/i18n/lookup";
import { tr } from "../../base/i18n/lookup";
import { getSessionUserId } from "../../session/session";
import { isApprovalUndecided } from "../../staff/access/approval";
import { authorizeSupervisor } from "../../staff/access/supervisor";
import { describeWrongPin, verifyAttendancePin } from "../../staff/pins/attendancePin";

export type ShiftRefusal = {
  ok: false;
  message: string;
  /**
   * The backend couldn't check the PIN, so this device did. Ask for the PIN of a staff member then,
   * not for a supervisor's.
   */
  isJudgedHere?: boolean;
  /** The user has to clock in first. */
  needsAttendance?: boolean;
};

/** The typed PIN, and whether its sheet is still open. */
export type PinEntry = {
  pin: string;
  /**
   * Returns false if the sheet was closed while the PIN was being checked. Nothing is changed then.
   */
  isWanted?: () => boolean;
};

/** The user who opens or closes the shift, or the reason why this isn't allowed. */
type ActingUser =
  ({ ok: true; userId: string } & Pick<ShiftRefusal, "isJudgedHere">) | ShiftRefusal;

/**
 * Checks the PIN that opens or closes a shift, and returns the user who does so. Online, it must be
 * a supervisor's PIN. The backend doesn't always say whose PIN it is, so the signed-in user is
 * returned. If the backend gives no usable answer, this device accepts the PIN of any staff member
 * whose PIN it has stored. `unknownKey`: the message if this device can't check PINs either.
 */
export async function findActingUser(pin: string, unknownKey: TextKey): Promise<ActingUser> {
  const approval = await authorizeSupervisor(pin);
  if (approval.ok) return { ok: true, userId: getSessionUserId() ?? "" };
  if (!isApprovalUndecided(approval)) return { ok: false, message: approval.message };
  const owner = await verifyAttendancePin(pin);
  if (owner.ok) return { ...owner, isJudgedHere: true };
  const message = owner.ok === null ? tr(unknownKey) : describeWrongPin("shf_pin_wrong");
  return { ok: false, message, isJudgedHere: true };
}

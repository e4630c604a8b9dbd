import type { TextKey } from "../../base/i18n/lookup";
import { tr } from "../../base/i18n/lookup";
import { getSessionUser } from "../../session/session";
import { isUnjudged } from "../../staff/access/approval";
import { authorizeSupervisor } from "../../staff/access/supervisor";
import { describeWrongPin, verifyAttendancePin } from "../../staff/pins/attendancePin";

export type Refusal = {
  ok: false;
  message: string;
  /** The backend judged nothing, so it is a PIN of the staff that is wanted. */
  isJudgedHere?: boolean;
  /** Whoever acts has to clock in first. */
  needsAttendance?: boolean;
};

/** What stands behind a sheet that asks for the PIN. */
export type Asked = {
  pin: string;
  /** false: somebody has closed the sheet while the PIN was judged. */
  isWanted?: () => boolean;
};

/** Who acts, or why nobody may. */
type Acting = ({ ok: true; userId: string } & Pick<Refusal, "isJudgedHere">) | Refusal;

/**
 * The PIN that opens and closes shifts. The backend approves a supervisor's, and doesn't say whose it
 * was: then whoever is signed in acts. Where it judges nothing, the PIN of any of the staff will do.
 */
export async function findActingUser(pin: string, unknownKey: TextKey): Promise<Acting> {
  const approval = await authorizeSupervisor(pin);
  if (approval.ok) return { ok: true, userId: getSessionUser() ?? "" };
  if (!isUnjudged(approval)) return { ok: false, message: approval.message };
  const owner = await verifyAttendancePin(pin);
  if (owner.ok) return { ...owner, isJudgedHere: true };
  const message = owner.ok === null ? tr(unknownKey) : describeWrongPin("shf_pin_wrong");
  return { ok: false, message, isJudgedHere: true };
}

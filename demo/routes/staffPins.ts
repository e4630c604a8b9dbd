import { randomUUID } from "node:crypto";
import { readRecord, readText } from "../../src/base/reading";
import type { AccessKey } from "../../src/staff/access/accessKeys";
import { inBranchLanguage } from "../branches";
import type { Merchant } from "../merchant";
import { currentPinVersionOf, isValidPin, recordPinAttempt, setPin } from "../pins";
import { ok, type Route, refuse } from "../route";
import type { DemoSession } from "../sessions";
import { findStaff, hasAccessRight, hasOwnerRole, type StaffMember, staffOf } from "../staff";
import { createStaffHandler, tooManyTriesMessage } from "../terminals";

/** Actions that staff can approve if an access rule allows it. Any other action needs an owner. */
const ACCESS_KEY_BY_ACTION: ReadonlyMap<string, AccessKey> = new Map([
  ["ORDER_VOID", "order.void"],
  ["ORDER_REFUND", "sale.refund"],
  ["cancel", "order.cancel"],
]);

export const staffPinRoutes: Route[] = [
  {
    method: "POST",
    path: "api/v1/terminals/{id}/pin-verify",
    ...createStaffHandler(({ branch }, { pin }, merchant, { user, session }) => {
      if (!user.pin) return refuse(400, "USER_PIN_NOT_SET", "Pengguna belum punya PIN.");
      const accepted = [user, ...findOwnersOnDevice(merchant, session)];
      switch (
        recordPinAttempt(
          user,
          accepted.some((each) => each.pin === pin),
        )
      ) {
        case "right":
          return ok({ verified: true, pinVersion: currentPinVersionOf(user) });
        case "wrong":
          return refuse(
            401,
            "USER_PIN_INVALID",
            inBranchLanguage(branch, "PIN staff salah.", "Wrong staff PIN."),
          );
        case "locked":
          return refuse(423, "USER_PIN_LOCKED", tooManyTriesMessage(branch));
      }
    }),
  },
  {
    method: "POST",
    path: "api/v1/terminals/{id}/supervisor-approve",
    ...createStaffHandler(({ branch }, body, merchant) => {
      const { supervisorUserId, supervisorPin, action, reason } = body;
      if (!action || !reason) {
        return refuse(400, "VALIDATION_ERROR", "Aksi dan alasan wajib diisi.");
      }
      const supervisor = staffOf(merchant, branch).find(
        ({ id }) => id === readText(supervisorUserId),
      );
      const key = ACCESS_KEY_BY_ACTION.get(readText(action));
      const canApprove =
        supervisor &&
        (hasOwnerRole(supervisor) || (key && hasAccessRight(merchant, branch, supervisor, key)));
      if (!canApprove) {
        const message = inBranchLanguage(
          branch,
          "Pengguna ini tidak berhak menyetujui.",
          "This user may not approve that.",
        );
        return refuse(403, "SUPERVISOR_REQUIRED", message);
      }
      switch (
        recordPinAttempt(supervisor, supervisor.pin !== "" && supervisor.pin === supervisorPin)
      ) {
        case "right":
          return ok({ approvalId: randomUUID(), approvedAt: new Date().toISOString() });
        case "wrong":
          return refuse(401, "SUPERVISOR_PIN_INVALID", "PIN supervisor salah.");
        case "locked":
          return refuse(423, "SUPERVISOR_PIN_LOCKED", tooManyTriesMessage(branch));
      }
    }),
  },
  {
    method: "POST",
    path: "api/v1/staff/{id}/pin-reset",
    handle({ params, body, session }, merchant) {
      const { merchantId, pin } = readRecord(body);
      const user = findStaff(merchant, params.id ?? "");
      if (!user?.branchIds.includes(readText(merchantId))) {
        return refuse(404, "USER_NOT_FOUND", "Pengguna tidak ditemukan di cabang ini.");
      }
      // An owner's PIN approves refunds. So it can only be changed by the owner while signed in,
      // not by anybody who knows the owner's name.
      if (hasOwnerRole(user) && session?.userId !== user.id) {
        return refuse(403, "PIN_RESET_FORBIDDEN", "Owner mengganti PIN setelah masuk.");
      }
      if (!isValidPin(readText(pin))) {
        return refuse(422, "VALIDATION_ERROR", "PIN harus 4 sampai 12 angka.");
      }
      setPin(user, readText(pin));
      return ok({ reset: true, pinVersion: currentPinVersionOf(user) });
    },
  },
];

/**
 * Finds the owners who have signed in on the same device, now or earlier. Their PINs also unlock a
 * colleague's session there. The PINs of other owners don't, because the device would store such a
 * PIN as the colleague's own.
 */
function findOwnersOnDevice(
  { staff, sessions }: Merchant,
  currentSession?: DemoSession,
): StaffMember[] {
  return staff.filter(
    (each) =>
      hasOwnerRole(each) &&
      each.pin !== "" &&
      sessions.some(
        ({ userId, deviceId }) => userId === each.id && deviceId === currentSession?.deviceId,
      ),
  );
}

import { type JsonRecord, readRecord, readText } from "../../src/base/reading";
import { isViewOnlyTag, parseTerminalTag } from "../../src/session/device/terminalTag";
import type { Terminal } from "../branches";
import type { Merchant } from "../merchant";
import { isValidPin, setPin } from "../pins";
import { type Answer, ok, type Route, refuse } from "../route";
import { hasOwnerRole } from "../staff";
import {
  createStaffHandler,
  describeTerminal,
  findBranchTerminal,
  type TerminalAndBranch,
} from "../terminals";

/**
 * The routes that create, change, delete and pair terminals, and that return their state and
 * settings.
 */
export const terminalSetupRoutes: Route[] = [
  {
    method: "POST",
    path: "api/v1/branches/{id}/terminals",
    signedIn: true,
    handle({ params, body, session }, merchant) {
      const branch = merchant.branches.find(({ id }) => id === params.id);
      if (!branch) return refuse(404, "BRANCH_NOT_FOUND", "Cabang tidak ditemukan.");
      if (!merchant.staff.some((each) => each.id === session?.userId && hasOwnerRole(each))) {
        return refuseNonOwner();
      }
      const ids = merchant.branches.flatMap(({ terminals }) => terminals.map(({ id }) => +id));
      const id = String(Math.max(...ids) + 1);
      const terminal: Terminal = { id, code: `T${id}`, name: "", tag: "kasir", pin: "" };
      const answer = editTerminal({ branch, terminal }, readRecord(body), merchant);
      if ("data" in answer) branch.terminals.push(terminal);
      return answer;
    },
  },
  {
    method: "PATCH",
    path: "api/v1/terminals/{id}",
    ...createStaffHandler((branchTerminal, body, merchant, { user }) =>
      hasOwnerRole(user) ? editTerminal(branchTerminal, body, merchant) : refuseNonOwner(),
    ),
  },
  {
    method: "DELETE",
    path: "api/v1/terminals/{id}",
    ...createStaffHandler(({ branch, terminal }, _body, _merchant, { user }) => {
      if (!hasOwnerRole(user)) return refuseNonOwner();
      if (terminal.deviceId) {
        return refuse(409, "TERMINAL_IN_USE", "Lepaskan dulu perangkat dari terminal ini.");
      }
      branch.terminals = branch.terminals.filter((each) => each !== terminal);
      for (const each of branch.terminals) {
        if (each.pairedKasirId === terminal.id) each.pairedKasirId = undefined;
      }
      return ok({ terminalId: terminal.id });
    }),
  },
  {
    method: "POST",
    path: "api/v1/terminals/{id}/set-pin",
    ...createStaffHandler(({ terminal }, { pin }, _merchant, { user }) => {
      if (!hasOwnerRole(user)) return refuseNonOwner();
      if (!isValidPin(readText(pin))) {
        return refuse(422, "VALIDATION_ERROR", "PIN harus 4 sampai 12 angka.");
      }
      setPin(terminal, readText(pin));
      return ok({ updated: true });
    }),
  },
  {
    method: "POST",
    path: "api/v1/terminals/{id}/pair",
    ...createStaffHandler(({ branch, terminal }, { kasirId }) => {
      const kasir = branch.terminals.find(({ id }) => id === kasirId);
      if (terminal.tag !== "view_pelanggan" || !kasir || isViewOnlyTag(kasir.tag)) {
        return refuse(422, "PAIRING_INVALID", "Pasangkan layar pelanggan dengan terminal kasir.");
      }
      terminal.pairedKasirId = kasir.id;
      return ok({ paired: true, pairedKasirId: kasir.id });
    }),
  },
  {
    method: "DELETE",
    path: "api/v1/terminals/{id}/pair",
    ...createStaffHandler(({ terminal }) => {
      terminal.pairedKasirId = undefined;
      return ok({ paired: false });
    }),
  },
  {
    method: "GET",
    path: "api/v1/terminals/{id}/occupant",
    ...createStaffHandler(({ terminal }, _body, { sessions, staff }) => {
      const session = sessions.find((each) => !each.endedAt && each.terminalId === terminal.id);
      const user = staff.find(({ id }) => id === session?.userId);
      if (!session || !user) return ok({ occupant: null });
      const { id: userId, username, name } = user;
      return ok({ occupant: { userId, username, name, loginAt: session.loginAt } });
    }),
  },
  {
    method: "GET",
    path: "api/v1/terminals/{id}/readiness",
    ...createStaffHandler(({ branch, terminal }, _body, _merchant, { query, session }) => {
      const { requirePinForPos, requireCashRegisterForPos } = branch.posConfig.workforce;
      const { isShiftOpen = false, isCashOpen = false } = terminal;
      return ok({
        needsShift: requirePinForPos && !isShiftOpen,
        needsCash: requireCashRegisterForPos && !isCashOpen,
        shift: { open: isShiftOpen },
        cash: { open: isCashOpen },
        grant: { valid: terminal.deviceId === (query.deviceId ?? session?.deviceId) },
      });
    }),
  },
  {
    method: "GET",
    path: "api/v1/terminals/{id}/pos-config",
    ...createStaffHandler(({ branch }) => ok(branch.posConfig)),
  },
];

const refuseNonOwner = () => refuse(403, "OWNER_ONLY", "Hanya owner yang dapat mengubah terminal.");

/**
 * Changes the fields that the request contains. Refuses invalid values, and a code that another
 * terminal has.
 */
function editTerminal(
  { branch, terminal }: TerminalAndBranch,
  body: JsonRecord,
  merchant: Merchant,
): Answer {
  const name = readText(body.name ?? terminal.name).trim();
  const tag = parseTerminalTag(body.tag ?? terminal.tag);
  const code = readText(body.terminalCode ?? terminal.code);
  if (!name || !tag || !/^[A-Z0-9]{1,8}$/.test(code)) {
    return refuse(422, "VALIDATION_ERROR", "Nama, jenis, atau kode terminal tidak valid.");
  }
  const holder = findBranchTerminal(merchant, code);
  if (holder && holder.terminal !== terminal) {
    return refuse(409, "TERMINAL_CODE_TAKEN", "Kode terminal sudah dipakai.");
  }
  Object.assign(terminal, { name, tag, code });
  return ok(describeTerminal({ branch, terminal }));
}

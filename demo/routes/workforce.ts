/*
 * Runs the working day of a branch: staff clock in and out, cash sessions are opened, changed and
 * closed, and the day is ended. The handlers share the lists in the merchant's `cashRegister`. A
 * cash session starts as `OPEN`; closing it leads to `CLOSED`, or to `PENDING_REVIEW` if the count
 * is too far off, and an owner's approval then leads to `CLOSED`. Ending the day depends on
 * `findDayCloseBlockers` finding nothing.
 */
import { readText, readWhole } from "../../src/base/reading";
import {
  addCashMovement,
  businessDateOf,
  cashDifferenceLimit,
  type DemoCashSession,
  expectedCash,
  findDayCloseBlockers,
  isPaymentExpected,
  MOVEMENT_TYPES,
} from "../cashRegister";
import { ok, type Route, refuse } from "../route";
import { hasOwnerRole } from "../staff";
import { createCashSessionHandler, createTillHandler } from "../tillRequest";

const routes: Route[] = [
  {
    method: "POST",
    path: "api/merchant/workforce/shifts/clock-in",
    handle: createTillHandler(({ user, terminalId }, _body, { cashRegister: { shifts } }) => {
      // A shift without `clockOut` is open. The terminal isn't compared, so a user with an open
      // shift on one till can't clock in on another.
      if (shifts.some(({ userId, clockOut }) => userId === user.id && !clockOut)) {
        return refuse(409, "SHIFT_ALREADY_OPEN", "Shift Anda masih terbuka.");
      }
      const clockIn = new Date().toISOString();
      // The ID follows the list's length: 301 for the first shift, 302 for the second. Removing a
      // shift from the list would make IDs repeat.
      const shift = { id: 301 + shifts.length, userId: user.id, terminalId, clockIn };
      shifts.push(shift);
      return ok(shift, 201);
    }),
  },
  {
    method: "POST",
    path: "api/merchant/workforce/shifts/clock-out",
    handle: createTillHandler(({ user }, _body, { cashRegister: { shifts } }) => {
      const shift = shifts.find(({ userId, clockOut }) => userId === user.id && !clockOut);
      if (!shift) return refuse(409, "NO_OPEN_SHIFT", "Tidak ada shift yang terbuka.");
      // Setting `clockOut` is what ends the shift and lets the user clock in again.
      shift.clockOut = new Date().toISOString();
      return ok(shift);
    }),
  },
  {
    method: "POST",
    path: "api/merchant/cash-registers/sessions",
    // The till's earlier cash session stays open: its count may still be unsent, because the till
    // was offline.
    handle: createTillHandler(
      ({ user, branch, terminalId }, body, { cashRegister: { sessions } }) => {
        const openingCash = readWhole(body.openingCash);
        // A drawer may start empty: 0 is accepted, and only a negative amount is refused.
        if (openingCash < 0) return refuse(422, "VALIDATION_ERROR", "Modal kas tidak valid.");
        // `notes` begins with the opening note. Closing and approval add theirs at the end, so the
        // list stays in the order of events.
        const session: DemoCashSession = {
          id: 501 + sessions.length,
          branchId: branch.id,
          terminalId,
          status: "OPEN",
          openedBy: user.id,
          openingCash,
          openedAt: new Date().toISOString(),
          movements: [],
          notes: [readText(body.note)],
        };
        sessions.push(session);
        return ok({ id: session.id, status: session.status, openingCash }, 201);
      },
    ),
  },
  {
    method: "POST",
    path: "api/merchant/cash-registers/sessions/{sessionId}/movements",
    handle: createCashSessionHandler((session, _requester, body, { cashRegister }) => {
      // Takes the value from the list instead of the body, which gives it the exact type; an
      // unknown type becomes undefined and is refused below.
      const type = MOVEMENT_TYPES.find((each) => each === body.type);
      const amount = readWhole(body.amount);
      // Trimmed first, so that a reason made only of spaces counts as missing.
      const reason = readText(body.reason).trim();
      if (!type || amount <= 0 || !reason) {
        return refuse(422, "VALIDATION_ERROR", "Jenis, nominal, dan alasan wajib diisi.");
      }
      // Comes after the check of the input, so a faulty body gets the 422 even if the session is
      // closed.
      if (session.status !== "OPEN") return refuseClosed();
      const { id } = addCashMovement(cashRegister, session, { type, amount, reason });
      return ok({ id, type, amount }, 201);
    }),
  },
  {
    method: "POST",
    path: "api/merchant/cash-registers/sessions/{sessionId}/close",
    handle: createCashSessionHandler((session, { branch }, body, merchant) => {
      const actualCash = readWhole(body.actualCash);
      if (actualCash < 0) return refuse(422, "VALIDATION_ERROR", "Jumlah kas tidak valid.");
      if (session.status !== "OPEN") return refuseClosed();
      const sold = merchant.orders.filter(({ cashSessionId }) => cashSessionId === session.id);
      // An order of this session that still awaits payment blocks the close. Nothing has been
      // changed up to here, so a refused close can simply be sent again.
      if (sold.some((order) => isPaymentExpected(order, merchant.floor))) {
        return refuse(409, "OPEN_POS_ORDERS", "Masih ada order belum bayar di sesi kas ini.");
      }
      const expected = expectedCash(session, merchant);
      // Negative when cash is missing: 495,000 counted against 500,000 expected gives -5,000.
      const variance = actualCash - expected;
      // Too much cash counts like too little, and the limit itself is still allowed. With a limit
      // of 10,000, a difference of 10,000 closes the session and 10,001 sends it to review.
      const pendingManagerReview = Math.abs(variance) > cashDifferenceLimit(branch);
      session.status = pendingManagerReview ? "PENDING_REVIEW" : "CLOSED";
      session.actualCash = actualCash;
      // Set for a session under review as well, so `closedAt` alone doesn't mean that the session
      // is settled.
      session.closedAt = new Date().toISOString();
      session.notes.push(readText(body.note));
      const { id, status } = session;
      return ok({ id, status, pendingManagerReview, expectedCash: expected, actualCash, variance });
    }),
  },
  {
    method: "POST",
    path: "api/merchant/cash-registers/sessions/{sessionId}/approve",
    handle: createCashSessionHandler((session, { user }, body) => {
      const note = readText(body.note).trim();
      if (!note) return refuse(422, "VALIDATION_ERROR", "Catatan wajib diisi.");
      // The status is checked before the role, so a cashier gets the 409 for a session that needs
      // no approval and the 403 only for one that does.
      if (session.status !== "PENDING_REVIEW") {
        return refuse(409, "REVIEW_NOT_PENDING", "Sesi kas ini tidak menunggu persetujuan.");
      }
      if (!hasOwnerRole(user))
        return refuse(403, "OWNER_ONLY", "Hanya owner yang dapat menyetujui.");
      session.status = "CLOSED";
      session.approvedBy = user.name;
      session.notes.push(note);
      return ok({ id: session.id, status: session.status, approvedBy: user.name });
    }),
  },
  {
    method: "GET",
    path: "api/merchant/end-of-day",
    handle: createTillHandler(({ branch }, { date }, { cashRegister }) => {
      // `||` makes an empty date fall back to the branch's business date; `??` would keep the
      // empty text, and the next line would refuse it.
      const businessDate = readText(date) || businessDateOf(branch);
      if (!isDate(businessDate)) return refuseDate();
      const blockers = findDayCloseBlockers(branch, cashRegister);
      return ok({ snapshot: { businessDate, blockers }, canClose: blockers.length === 0 });
    }),
  },
  {
    method: "POST",
    path: "api/merchant/end-of-day/close",
    handle: createTillHandler(({ branch }, { date }, { cashRegister }) => {
      const businessDate = readText(date) || businessDateOf(branch);
      if (!isDate(businessDate)) return refuseDate();
      // Looked up again instead of relying on an earlier GET, because sessions or shifts may have
      // changed since then.
      const blockers = findDayCloseBlockers(branch, cashRegister);
      if (blockers.length) return refuse(409, "EOD_BLOCKED", blockers.join(" "), { blockers });
      // The key is the branch ID, a space and the date; code that reads the set must build it the
      // same way. Ending a day twice leaves one entry.
      cashRegister.endedDays.add(`${branch.id} ${businessDate}`);
      return ok({ snapshot: { businessDate, blockers } });
    }),
  },
];

/**
 * Sets `signedIn` in one place, so a route added to the list above gets it too.
 */
export const workforceRoutes = routes.map((route): Route => ({ ...route, signedIn: true }));

/**
 * This and the constants below are defined after the routes that use them. That works because the
 * handlers run only on a request, when the module has finished loading.
 */
const refuseClosed = () => refuse(409, "SESSION_CLOSED", "Sesi kas sudah ditutup.");

const refuseDate = () => refuse(422, "VALIDATION_ERROR", "Tanggal tidak valid.");

/**
 * Tests the pattern of digits and dashes, not whether the calendar has such a day.
 */
const isDate = (text: string) => /^\d{4}-\d{2}-\d{2}$/.test(text);

/*
 * Registers members, changes their deposit balances and lists their purchases. Registration and
 * top-up create a customer if the till's key is unknown, so either can come first. The other
 * routes go through createMemberRoute, which refuses an unknown member before the handler runs.
 * Balances are changed on the customer objects themselves, so the next request sees the new
 * amount.
 */
import { type JsonRecord, readRecord, readText, readWhole } from "../../src/base/reading";
import { addCashMovement, findOpenCashSession } from "../cashRegister";
import { addUnnamedCustomer, type DemoCustomer, findMember, tierOf } from "../customers";
import type { Merchant } from "../merchant";
import { pageOf, withSyncDate } from "../pagedList";
import { type Answer, branchIdOf, isForBranch, ok, type Route, refuse } from "../route";
import { findBranchTerminal } from "../terminals";

/** The routes for members' registration, deposits and purchases. */
export const memberAccountRoutes: Route[] = [
  {
    method: "POST",
    path: "erp/member",
    once: true,
    handle(request, { customers }) {
      const { memberId, name, phone, email } = readRecord(request.body);
      const tillKey = readText(memberId).trim();
      if (!tillKey || !name) return refuse(422, "VALIDATION_ERROR", "Nama member wajib diisi.");
      const member =
        findMember(customers, tillKey) ??
        addUnnamedCustomer(customers, { branchId: branchIdOf(request), tillKey });
      // A till sends a new member twice: immediately, and again from its queue.
      if (!member.name) {
        Object.assign(member, {
          name: readText(name),
          phone: readText(phone),
          email: readText(email),
          loyaltyMember: true,
        });
      }
      return ok({ memberId, name, ok: true });
    },
  },
  createMemberRoute("member-deposit-withdrawal/inquiry-deposit", (member, { memberId }) =>
    ok({
      memberId,
      name: member.name,
      tier: tierOf(member),
      saldo: member.depositBalance,
      poin: member.pointsBalance,
    }),
  ),
  {
    method: "POST",
    path: "member-deposit-withdrawal/topup",
    once: true,
    handle(request, merchant) {
      const { customers, received, cashRegister } = merchant;
      const { memberId, amount: sent, nominal, type, paymentMethod } = readRecord(request.body);
      // nominal counts only if amount is missing or null. An amount of 0 is used as it is and then
      // refused.
      const amount = readWhole(sent ?? nominal);
      const tillKey = readText(memberId).trim();
      if (!tillKey || amount <= 0) return refuseAmount();
      const member =
        findMember(customers, tillKey) ??
        addUnnamedCustomer(customers, { branchId: branchIdOf(request), tillKey });
      // The amount is positive here, so type alone sets the direction. From a balance of 50000, a
      // "withdraw" of 20000 leaves 30000, and any other type gives 70000.
      member.depositBalance += type === "withdraw" ? -amount : amount;
      const branchTerminal = findBranchTerminal(
        merchant,
        readText(request.headers["x-terminal-code"]),
      );
      // This needs both a known terminal code in the header and an open cash session at that
      // terminal. Otherwise the balance still changes, but no cash movement is recorded.
      const drawer =
        branchTerminal && findOpenCashSession(cashRegister, branchTerminal.terminal.id);
      if (drawer && paymentMethod === "Tunai") {
        addCashMovement(cashRegister, drawer, {
          type: "PAID_IN",
          amount,
          reason: `Deposit ${tillKey}`,
        });
      }
      // The number is taken from the length of received: with 4 entries there, the id is "DEP-5".
      const trxId = `DEP-${received.length + 1}`;
      return ok({ memberId, amount, saldo: member.depositBalance, trxId });
    },
  },
  createMemberRoute("erp/member/balance-deposit", (member, { memberId }) =>
    ok({
      memberId,
      name: member.name,
      saldo: member.depositBalance,
      poin: member.pointsBalance,
    }),
  ),
  createMemberRoute("erp/member/deposit", (member, { memberId, amount: sent }) => {
    const amount = readWhole(sent);
    if (amount <= 0) return refuseAmount();
    // The old balance is kept before the addition because the answer reports both. A deposit of
    // 5000 on 10000 gives 10000 and 15000.
    const balanceBefore = member.depositBalance;
    member.depositBalance += amount;
    return ok({ memberId, amount, balanceBefore, balanceAfter: member.depositBalance, ok: true });
  }),
  createMemberRoute("erp/member/sales", ({ name }, { branchId, page }, { orders }) => {
    const bought = orders.filter(
      (order) => order.customerName === name && order.branchId === branchId,
    );
    // Cutting the ISO time to 19 characters drops the milliseconds and the Z, so a time that ends
    // in "T08:15:30.000Z" ends in " 08:15:30". The first payment names the method for the whole
    // sale, and a sale without payments gets an empty one.
    return ok(
      pageOf(
        bought.map(({ orderNumber, createdAt, total, payments }) =>
          withSyncDate({
            salesNum: orderNumber,
            salesDate: createdAt.slice(0, 19).replace("T", " "),
            grandTotal: total,
            paymentMethod: payments[0]?.method ?? "",
          }),
        ),
        page,
      ),
    );
  }),
];

/**
 * The routes above may use this constant because they call it only while handling a request, when
 * the module has finished loading.
 */
const refuseAmount = () => refuse(422, "VALIDATION_ERROR", "Jumlah deposit wajib diisi.");

/**
 * Wraps a handler that needs an existing member. It finds the member by the trimmed memberId in
 * the body, so the handlers can rely on having one.
 */
function createMemberRoute(
  path: string,
  handle: (member: DemoCustomer, body: JsonRecord, merchant: Merchant) => Answer,
): Route {
  return {
    method: "POST",
    path,
    once: true,
    handle(request, merchant) {
      const body = readRecord(request.body);
      const member = findMember(merchant.customers, readText(body.memberId).trim());
      // A member who fails the branch check gets the same answer as an unknown one.
      if (!member || !isForBranch(request, member)) {
        return refuse(404, "MEMBER_NOT_FOUND", "Member tidak ditemukan.");
      }
      return handle(member, body, merchant);
    },
  };
}

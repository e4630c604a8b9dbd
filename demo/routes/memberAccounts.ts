import { type JsonRecord, readRecord, readText, readWhole } from "../../src/lib/api/reading";
import { customerIdFromLocalKey, parseCustomerId } from "../../src/lib/members/memberIdentity";
import type { DemoCustomer } from "../guests";
import type { Merchant } from "../merchant";
import { pageOf } from "../page";
import { type Answer, ok, type Route, refuse } from "../route";

/** What members have paid in beforehand, and what they have bought. */
export const memberAccountRoutes: Route[] = [
  forMember("balance-deposit", (member, { memberId }) =>
    ok({
      memberId,
      name: member.name,
      saldo: member.depositBalance,
      poin: member.pointsBalance,
    }),
  ),
  forMember("deposit", (member, { memberId, amount: sent }) => {
    const amount = readWhole(sent);
    if (amount <= 0) return refuse(422, "VALIDATION_ERROR", "Jumlah deposit wajib diisi.");
    const balanceBefore = member.depositBalance;
    member.depositBalance += amount;
    return ok({ memberId, amount, balanceBefore, balanceAfter: member.depositBalance, ok: true });
  }),
  forMember("sales", ({ name }, { branchId }, { orders }) => {
    const bought = orders.filter(
      (order) => order.customerName === name && order.branchId === branchId,
    );
    return ok(
      pageOf(
        bought.map(({ orderNumber, createdAt, total, payments }) => ({
          salesNum: orderNumber,
          salesDate: createdAt.slice(0, 19).replace("T", " "),
          grandTotal: total,
          paymentMethod: payments[0]?.method ?? "",
        })),
      ),
    );
  }),
];

function forMember(
  op: string,
  handle: (member: DemoCustomer, body: JsonRecord, merchant: Merchant) => Answer,
): Route {
  return {
    method: "POST",
    path: `erp/member/${op}`,
    handle(request, merchant) {
      const body = readRecord(request.body);
      // A till also uses the key under which it keeps the member itself.
      const id = parseCustomerId(body.memberId) ?? customerIdFromLocalKey(readText(body.memberId));
      const member = merchant.customers.find((each) => each.id === id);
      if (!member) return refuse(404, "MEMBER_NOT_FOUND", "Member tidak ditemukan.");
      return handle(member, body, merchant);
    },
  };
}

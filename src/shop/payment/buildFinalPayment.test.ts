import type { TenderParams } from "../orders/params";
import { buildFinalPayment } from "./buildFinalPayment";
import { readPayBill } from "./payBill";

const buildPayment = (params: TenderParams) =>
  buildFinalPayment(readPayBill({ total: 30_000, ...params }), params.splits ?? [], "c-1", {
    method: "qris",
  });

test("the final payment contains the amounts that were taken before, except those of 0", () => {
  const deposit = { method: "deposit", amount: 20_000, memberId: "MC2", customerId: "2" };
  const splits = [deposit, { method: "cash", amount: 0 }];
  expect(buildPayment({ splits, discount: 1500, voucherCode: "hemat", tip: 2000 })).toMatchObject({
    payments: [
      { ...deposit, customerId: 2 },
      { method: "qris", amount: 30_000 },
    ],
    grandTotal: 50_000,
    discount: 1500,
    voucherCode: "HEMAT",
    tip: 2000,
  });
});

const depositOfMember2 = [{ method: "deposit", amount: 5000, memberId: "MC2", customerId: 2 }];

test.each<[TenderParams, string, number | null]>([
  [{ memberId: "MC1", splits: depositOfMember2 }, "MC1", 1],
  [{ memberId: "M17", splits: depositOfMember2 }, "M17", null],
  [{ splits: depositOfMember2 }, "MC2", 2],
  [{}, "", null],
])("the sale of %j belongs to member %p", (params, memberId, customerId) => {
  expect(buildPayment(params)).toMatchObject({ guests: { memberId, customerId } });
});

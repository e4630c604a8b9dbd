import { unitStore } from "../../platform/keyValue.unit";
import type * as SettleMemberView from "./settleMemberView";

const VIEWS = "tamboru.member.view";

/** Loads the module anew, as after a restart of the app. */
function restart(): typeof SettleMemberView {
  let started: typeof SettleMemberView | undefined;
  jest.isolateModules(() => {
    started = require("./settleMemberView");
  });
  if (!started) throw new Error("It didn't start.");
  return started;
}

beforeEach(() => unitStore.values.clear());

const answer = (pointsBalance: number) => ({
  data: { member: { customerId: 17, nameMasked: "Sari D***", pointsBalance, vouchersValid: 2 } },
});
const noData = { customerId: null, pointsBalance: null, vouchersValid: null };

test.each([
  [answer(150), noData, false],
  [answer(150), { ...noData, customerId: 17, pointsBalance: 150, vouchersValid: 2 }, false],
  [answer(150), { ...noData, pointsBalance: 120 }, true],
  [answer(150), { ...noData, vouchersValid: 3 }, true],
  [answer(150), { ...noData, customerId: 18 }, true],
  [{ memberDropped: "EXPIRED" }, noData, true],
  [{ ...answer(150).data, memberDropped: "EXPIRED" }, noData, false],
  [{ orderId: 57 }, { ...noData, customerId: 17 }, false],
])(
  "after the answer %j to a bill with %j, changed is %p, and is returned once",
  async (settled, before, changed) => {
    const { recordSettleMemberResult, takeMemberChanged } = restart();
    expect(await recordSettleMemberResult(" S1 ", settled, before)).toEqual({ changed });
    expect([await takeMemberChanged("S1"), await takeMemberChanged("S1")]).toEqual([
      changed,
      false,
    ]);
  },
);

test("the member data of the last 50 sales are still there after a restart", async () => {
  const { getSettleMemberView, recordSettleMemberResult } = restart();
  const record = (count: number, points = count) =>
    recordSettleMemberResult(`S-${count}`, answer(points), noData);
  await Promise.all(Array.from({ length: 50 }, (_, index) => record(index + 1)));
  await record(1, 999);
  await record(51);
  const view = { name: "Sari D***", points: 999, vouchers: 2 };
  expect(await getSettleMemberView("S-1")).toEqual(view);

  const later = restart();
  expect(await later.getSettleMemberView("S-1")).toBeNull();
  expect(await later.getSettleMemberView("S-2")).toEqual({ ...view, points: 2 });
  expect(Object.keys(JSON.parse(unitStore.values.get(VIEWS) ?? ""))).toHaveLength(50);
});

import { addSplit, clampSplits } from "./splitTenders";

test("a voucher that comes later cuts what was taken before, the last first", () => {
  const cash = addSplit([], { label: "Tunai", amount: 50_000 });
  const tenders = addSplit(cash, { label: "QRIS", amount: 40_000 });
  const amounts = (limit: number) => clampSplits(tenders, limit).map(({ amount }) => amount);
  expect([90_000, 70_000, 50_000, 0].map(amounts)).toEqual([
    [50_000, 40_000],
    [50_000, 20_000],
    [50_000],
    [],
  ]);
});

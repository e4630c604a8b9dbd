import { voucherStatusAt } from "./voucherStatus";

const NOW = "2026-10-17 12:00:00";
const TOMORROW = "2026-10-18 00:00:00";
const YESTERDAY = "2026-10-16 23:59:59";

test.each([
  [{}, "tersedia"],
  [{ quota: null }, "terpakai"],
  [{ amount: 0, validFrom: TOMORROW }, "terpakai"],
  [{ validFrom: TOMORROW, validTo: YESTERDAY }, "belum_berlaku"],
  [{ validTo: NOW }, "tersedia"],
  [{ validTo: "2026-10-17 11:59:59" }, "kadaluwarsa"],
  [{ status: "LOCKED", validTo: YESTERDAY }, "terkunci"],
  [{ status: "burned" }, "terpakai"],
  [{ status: "void" }, "kadaluwarsa"],
  [{ status: "" }, "kadaluwarsa"],
])("a stored voucher with %j is %s", (row, status) => {
  expect(voucherStatusAt(NOW, { amount: 5000, quota: 1, status: null, ...row })).toBe(status);
});

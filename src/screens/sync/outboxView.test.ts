import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { describeOutboxItem, formatStoredTime } from "./outboxView";

const cases: [OutboxItem["kind"], OutboxItem["payload"], kind: string, text: string][] = [
  ["order", { method: "Tunai", total: 68500 }, "Sale", "Tunai - Rp 68.500"],
  ["order", { op: "void" }, "Sale", "Sale - Rp 0"],
  [
    "receipt",
    { email: "ani@example.com", no: "TRX-9" },
    "Receipt email",
    "Email ani@example.com - TRX-9",
  ],
  ["attendance", {}, "Attendance", "Cashier clock-in/out"],
  [
    "other",
    { kind: "deposit-topup", memberId: "MC7", nominal: 0 },
    "Other",
    "Member deposit · MC7",
  ],
  ["other", { kind: "member-deposit", amount: "50000" }, "Other", "Member deposit · Rp 50.000"],
  ["other", { kind: "shift-close" }, "Other", "Shift · shift-close"],
  ["other", { op: "burnVoucher", kode: null, code: "HEMAT" }, "Other", "Voucher · HEMAT"],
  ["other", { kind: "newMember", nama: "Ani" }, "Other", "Member · Ani"],
  ["other", { table: "tr_kitchenticket", rowId: "k1" }, "Other", "tr_kitchenticket"],
  ["other", { op: "pos-refund" }, "Other", "other"],
  ["other", { op: "pos-settle", salesNum: "TRX-9" }, "Other", "other · TRX-9"],
];

test.each(cases)(
  "an entry of kind %s with %j has the title %s and the text %s",
  (kind, payload, title, text) => {
    const item: OutboxItem = { id: "i1", kind, payload, createdAt: "", status: "antre" };
    expect(describeOutboxItem(item, "en")).toMatchObject({ kind: title, text });
  },
);

test("a payment that the backend refuses is shown with its sale", () => {
  const payload = { op: "pos-settle", salesNum: "TRX-9", amountPaid: 25000 };
  const item = { id: "i1", kind: "other", payload, createdAt: "", status: "gagal" } as const;
  expect(describeOutboxItem({ ...item, wasRefused: true }, "en").text).toBe(
    "Money was taken that the merchant refuses: TRX-9 (Rp\u00a025.000)",
  );
});

test("a time is shown in the merchant's time zone, and any other text as it is", () => {
  expect(formatStoredTime("2026-03-01T18:05:00.000Z", "id")).toBe("2 Mar 2026 01:05");
  expect(formatStoredTime("kemarin", "id")).toBe("kemarin");
});

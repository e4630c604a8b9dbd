import { listOutbox } from "../../backend/outbox/outbox";
import { buildSalePayload, recordSale } from "./payload";
import type { SaleInput } from "./saleInput";

const sale: SaleInput = {
  method: "cash",
  grandTotal: 41_500.4,
  vatTotal: 0,
  tipTotal: 0.4,
  rounding: -1,
  mode: "Ojek Online",
  customerId: "0042",
  payments: [
    { method: "Go-Pay", amount: 30_000 },
    { method: "EDC BCA", amount: 11_500, approvalCode: "482913" },
  ],
  items: [
    {
      id: "m1",
      name: "Nasi Goreng",
      basePrice: 15_000,
      qty: 2,
      modifiers: [
        { name: "Telur", price: 3_000 },
        { name: "Keju", price: 2_000 },
      ],
      discount: 1_000,
    },
    { id: "custom-1", name: "Kerupuk", basePrice: 2_500.5, qty: 1, note: "pedas" },
  ],
};

test("the message for the backend has the lines, payments and charges of a sale", () => {
  expect(buildSalePayload(sale)).toStrictEqual({
    method: "Tunai",
    total: 41_500,
    subtotal: 41_501,
    discountTotal: 0,
    vatTotal: 0,
    rounding: -1,
    grandTotal: 41_500,
    items: [
      {
        menuId: "m1",
        name: "Nasi Goreng",
        qty: 2,
        price: 15_000,
        discount: 1_000,
        modifiers: [
          { name: "Telur", price: 3_000 },
          { name: "Keju", price: 2_000 },
        ],
      },
      {
        menuId: "custom-1",
        name: "Kerupuk",
        qty: 1,
        price: 2_501,
        discount: 0,
        modifiers: [],
        note: "pedas",
      },
    ],
    payments: [
      { method: "GoPay", amount: 30_000 },
      { method: "EDC BCA", amount: 11_500, approvalCode: "482913" },
    ],
    customerId: 42,
    mode: "DELIVERY",
    salesMode: "DELIVERY",
    ts: expect.stringMatching(/^\d{4}-\d\d-\d\dT[\d:]{8}\.\d{3}Z$/),
  });
});

test("a sale without lines, payments or mode is sent as paid by its method", () => {
  const bare = { method: "qris", grandTotal: 5_000, salesNum: "S1", clientId: "c1", rounding: 0 };
  expect(buildSalePayload(bare)).toStrictEqual({
    method: "QRIS",
    salesNum: "S1",
    displayNo: "S1",
    clientId: "c1",
    client_id: "c1",
    total: 5_000,
    subtotal: 0,
    discountTotal: 0,
    grandTotal: 5_000,
    payments: [{ method: "QRIS", amount: 5_000 }],
    ts: expect.any(String),
  });
});

test("a sale is queued once, and an invalid sale isn't queued", () => {
  recordSale({ ...sale, clientId: "c1" });
  recordSale({ ...sale, clientId: "c1" });
  recordSale({ grandTotal: 1 } as SaleInput);
  expect(listOutbox()).toMatchObject([
    { id: "order-c1", kind: "order", payload: { total: 41_500 } },
  ]);
});

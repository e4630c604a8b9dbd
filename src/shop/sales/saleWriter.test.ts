import { contentOf, openShop } from "../../../tests/unit/shop";
import { failStatement } from "../../../tests/unit/statements";
import { keepOnlyItems, listOutbox, queueStoredEntries } from "../../backend/outbox/outbox";
import { query, queryFirst, run } from "../../base/db/database";
import { subscribeLocalSale } from "../displays/localSales";
import type { CartLine } from "./cartLine";
import { recordSale } from "./payload";
import type { SaleInput } from "./saleInput";
import { saveSale } from "./saleWriter";

beforeEach(openShop);

const coffee: CartLine = { id: "m1", name: "Kopi", basePrice: 15000, qty: 1 };
const createSale = (sale: Partial<SaleInput>): SaleInput => ({
  method: "cash",
  grandTotal: 15000,
  items: [coffee],
  ...sale,
});

test("a sale is saved with its lines, payments, stock changes and kitchen ticket, and is announced", async () => {
  const announced = jest.fn();
  subscribeLocalSale(announced);
  await run("INSERT OR REPLACE INTO ms_station (id, stationName) VALUES ('st-oven', 'Oven')");
  const items: CartLine[] = [
    { ...coffee, qty: 2, modifiers: [{ name: "Telur", price: 3000 }], discount: 1000 },
    { id: "custom-1", name: "Titipan", basePrice: 2500.5, qty: 1, station: "Oven" },
  ];
  const { salesNum } = await saveSale({
    method: "cash",
    grandTotal: 37500,
    discountTotal: 1000,
    rounding: -1,
    payments: [
      { method: "ovo", amount: 20000 },
      { method: "cash", amount: 17500 },
    ],
    cash: 40000,
    change: 2500,
    items,
  });
  expect(salesNum).toBe("TRX-B001-T01-20261222-0001-3FA2");
  expect(await queryFirst("SELECT * FROM tr_saleshead")).toMatchObject({
    salesNum,
    branchId: "B001",
    terminalId: "T01",
    shiftId: "shift-1",
    subtotal: 37501,
    discount: 1000,
    rounding: -1,
    paidAmount: 37500,
    changeAmount: 2500,
    paymentMethod: "OVO",
    salesMode: "DINE_IN",
    status: "paid",
    queueNumber: "0001",
    syncDate: null,
  });
  expect(await query("SELECT * FROM tr_salesmenu")).toMatchObject([
    { menuId: "m1", qty: 2, price: 15000, subtotal: 35000, stationId: "st-bar" },
    { menuId: "custom-1", qty: 1, price: 2501, subtotal: 2501, stationId: "st-oven" },
  ]);
  expect(await query("SELECT * FROM tr_salesmenuextra")).toMatchObject([
    { extraName: "Telur", qty: 2, price: 3000, subtotal: 6000 },
  ]);
  expect(await query("SELECT * FROM tr_salespayment")).toMatchObject([
    { paymentMethod: "ovo", amount: 20000, tendered: 20000, changeAmount: 0 },
    { paymentMethod: "cash", amount: 17500, tendered: 20000, changeAmount: 2500 },
  ]);
  expect(await queryFirst("SELECT * FROM ms_branchmenu WHERE menuId = 'm1'")).toMatchObject({
    qty: 0,
    flagSoldOut: 1,
    syncDate: null,
  });
  expect(await query("SELECT orderID FROM tr_kvoprocessqueue")).toEqual([
    { orderID: "B001:m1" },
    { orderID: "B001:custom-1" },
  ]);
  expect(await query("SELECT id, status FROM tr_kitchenticket")).toEqual([
    { id: `kt-${salesNum}`, status: "Baru" },
  ]);
  expect(announced).toHaveBeenCalledWith(
    expect.objectContaining({
      salesNum,
      total: 37500,
      itemCount: 3,
      items: [
        { name: "Kopi", qty: 2, subtotal: 36000 },
        { name: "Titipan", qty: 1, subtotal: 2501 },
      ],
    }),
  );
});

test("a dish whose stock isn't counted is never marked as sold out", async () => {
  await saveSale(
    createSale({
      items: [
        { ...coffee, id: "at-0" },
        { ...coffee, id: "at-null" },
      ],
    }),
  );
  expect(
    await query("SELECT menuId, flagSoldOut FROM ms_branchmenu WHERE menuId LIKE 'at-%'"),
  ).toEqual([
    { menuId: "at-0", flagSoldOut: 0 },
    { menuId: "at-null", flagSoldOut: 0 },
  ]);
});

test.each<[string, Partial<SaleInput>, object]>([
  [
    "a sale with nothing to pay is paid",
    { grandTotal: 0.4, payments: [{ method: "qris", amount: 0 }] },
    {},
  ],
  [
    "a fraction is rounded to an amount that can be paid",
    { grandTotal: 14999.6 },
    { paidAmount: 15000 },
  ],
  [
    "a sale without a list of payments was paid by its method",
    { cash: 20000, change: 5000 },
    { paidAmount: 15000, changeAmount: 5000 },
  ],
  [
    "the change is calculated if it isn't given",
    { payments: [{ method: "cash", amount: 16000 }] },
    { changeAmount: 1000 },
  ],
  [
    "a payment that is too low leaves the sale open",
    { payments: [{ method: "cash", amount: 14000 }] },
    { status: "open" },
  ],
])("%s", async (_, sale, expected) => {
  await saveSale(createSale(sale));
  expect(await queryFirst("SELECT * FROM tr_saleshead")).toMatchObject({
    status: "paid",
    ...expected,
  });
});

test("a failed statement undoes the whole sale, unless the sale can do without it", async () => {
  const sale = () =>
    createSale({
      salesNum: "S1",
      clientId: "c1",
      feeQEL: 750,
      approvedBy: "owner:1",
      memberId: "M1",
      voucherCode: "ONCE",
      payments: [
        { method: "Deposit Member", amount: 5000, memberId: "M222222" },
        { method: "cash", amount: 10000, voucherCode: "TEN" },
      ],
    });
  const readOutcome = async () => {
    const { tr_kvoprocessqueue, ms_branchmenu, ms_member, ms_voucher, ...rows } = await contentOf();
    return { ms_member, ms_voucher, counts: Object.values(rows).map(({ length }) => length) };
  };
  const empty = await contentOf();
  await saveSale(sale());
  const whole = await readOutcome();
  for (let nth = 1, result = ""; result !== "has none"; nth += 1) {
    if (result !== "gave up") await openShop();
    result = await failStatement(nth, () => saveSale(sale()));
    if (result === "gave up") expect(await contentOf()).toEqual(empty);
    else expect(await readOutcome()).toEqual(whole);
  }
});

test("a sale that can't be saved changes nothing, and simultaneous writes are kept", async () => {
  await saveSale(createSale({ salesNum: "S1", clientId: "c1" }));
  const before = await contentOf();
  const [refused, repeated] = await Promise.allSettled([
    saveSale(createSale({ method: "Deposit Member" })),
    saveSale(createSale({ salesNum: "S1" })),
    run("UPDATE tr_saleshead SET onlineOrderId = '57' WHERE salesNum = 'S1'"),
    saveSale(createSale({ salesNum: "S2", clientId: "c1" })).catch(() => {}),
  ]);
  expect(refused).toMatchObject({ reason: { message: "Deposit butuh member" } });
  expect(repeated).toMatchObject({ reason: { message: expect.stringMatching(/UNIQUE/) } });
  const [sale] = before.tr_saleshead as object[];
  expect(await contentOf()).toEqual({
    ...before,
    tr_saleshead: [{ ...sale, onlineOrderId: "57" }],
  });
});

test.each(["recorded", "cut short"])("a sale is queued once, also when it was %s", async (end) => {
  const sale = createSale({ clientId: "c1", salesNum: "S1" });
  await saveSale(sale);
  if (end === "recorded") recordSale(sale);
  // Simulates an app that ended before it could store the outbox.
  else keepOnlyItems([]);
  await queueStoredEntries();
  expect(listOutbox()).toMatchObject([
    { id: "order-c1", kind: "order", payload: { total: 15000 } },
  ]);
  await queueStoredEntries();
  expect(listOutbox()).toHaveLength(1);
});

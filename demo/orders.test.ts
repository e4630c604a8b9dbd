import { type DemoBackend, startDemoBackend } from "./backend";
import { type DemoCashSession, expectedCash } from "./cashRegister";
import type { DemoOrder } from "./orders";
import { refundedOf } from "./refunds";

let backend: DemoBackend;
let token: string;

beforeEach(async () => {
  backend = await startDemoBackend();
  token = backend.signIn("bima").accessToken;
});
afterEach(() => backend.close());

async function post(path: string, key: string, body: object, terminalCode = "KMGKSR1") {
  const response = await fetch(`${backend.url}/api/merchant/orders/${path}`, {
    method: "POST",
    headers: {
      authorization: `Bearer ${token}`,
      "content-type": "application/json",
      "idempotency-key": key,
      "x-branch-id": "B001",
      "x-terminal-code": terminalCode,
    },
    body: JSON.stringify(body),
  });
  const answer = await response.json();
  return { status: response.status, code: answer.error, data: answer.data };
}

const sale = (clientId: string, displayNo: string) => ({
  orderType: "DINE_IN",
  clientId,
  displayNo,
  tableNumber: "A1",
  items: [
    { type: "MENU", menuId: 12, quantity: 2, addons: [] },
    { type: "CUSTOM", customName: "Kue ulang tahun", customPrice: 150000, quantity: 1, addons: [] },
  ],
});

test("a sale is stored once, even if it is sent with another key or number", async () => {
  const before = backend.merchant.orders.length;
  const first = await post("pos", "k1", sale("c1", "KMG-1"));
  expect(first.status).toBe(201);
  const { id } = first.data;
  expect(await post("pos", "k1", sale("c1", "KMG-1"))).toMatchObject({
    status: 200,
    data: { id, replayed: true },
  });
  expect((await post("pos", "k2", sale("c1", "KMG-9"))).code).toBe("ORDER_ALREADY_EXISTS");

  // A till sends a refused sale again with the same key and another number.
  expect((await post("pos", "k3", sale("c3", "KMG-1"))).code).toBe("SALE_DISPLAY_CONFLICT");
  expect((await post("pos", "k3", sale("c3", "KMG-2"))).status).toBe(201);
  expect(backend.merchant.orders.slice(before)).toMatchObject([
    {
      id,
      branchId: "B001",
      clientId: "c1",
      orderNumber: "KMG-1",
      items: [{ menuId: 12, name: "Americano", unitPrice: 25000 }, { name: "Kue ulang tahun" }],
      total: 210000,
    },
    { clientId: "c3", orderNumber: "KMG-2", tableNumber: "A1" },
  ]);
});

test("the list of active orders has online orders and sales until they end", async () => {
  await post("pos", "k1", sale("c1", "KMG-1"));
  await post("1201/cancel", "k2", { reason: "Late" });
  const headers = { authorization: `Bearer ${token}` };
  const url = `${backend.url}/api/merchant/orders/active?branchId=B001`;
  const { data } = await (await fetch(url, { headers })).json();
  const numbers = data.orders.map(({ orderNumber }: { orderNumber: string }) => orderNumber);
  expect(numbers).toEqual(["TO-1202", "TO-1203", "KMG-1"]);
});

test("each share of a split bill is paid once", async () => {
  const pay = (shareId: string, key: string) =>
    post("1201/group-bill/payments", key, { shareId, paymentMethod: "QRIS", amount: 38000 });
  expect((await pay("s1", "k1")).data).toMatchObject({ paymentStatus: "UNPAID" });
  expect((await pay("s1", "k1")).data).toMatchObject({ replayed: true });
  expect((await pay("s1", "k2")).code).toBe("PAYMENT_ALREADY_RECORDED");
  expect((await pay("s2", "k3")).data).toMatchObject({ paymentStatus: "PAID" });
  expect(backend.merchant.orders[0]?.payments).toHaveLength(2);
});

test("moves an order to another table, and refuses unknown orders and tokens", async () => {
  await post("1202/move-table", "k1", { tableNumber: "B2" });
  expect(backend.merchant.orders[1]?.tableNumber).toBe("B2");
  expect((await post("9999/move-table", "k1", { tableNumber: "B2" })).status).toBe(404);
  token = "stolen";
  expect((await post("1202/move-table", "k2", { tableNumber: "B3" })).status).toBe(401);
});

test("asks for a manager's PIN with each payment when that is switched on", async () => {
  const body = JSON.stringify({ name: "requirePinForPayment", isOn: true });
  await fetch(`${backend.url}/demo/demand`, { method: "POST", body });
  const payment = { orderId: 1201, paymentMethod: "QRIS", amountPaid: 76000 };
  expect((await post("pos/payment", "k1", payment)).code).toBe("PIN_REQUIRED");
  expect(backend.merchant.orders[0]?.payments).toEqual([]);
  expect((await post("pos/payment", "k1", { ...payment, pin: "111222" })).status).toBe(200);
});

test("a voided sale's cash comes out of the drawer of the till that voids it", async () => {
  const { merchant } = backend;
  const drawer = { branchId: "B001", openedBy: "", openedAt: "", movements: [], notes: [] };
  const [frontDrawer, barDrawer]: [DemoCashSession, DemoCashSession] = [
    { ...drawer, id: 501, terminalId: "11", status: "OPEN", openingCash: 300_000 },
    { ...drawer, id: 502, terminalId: "15", status: "OPEN", openingCash: 300_000 },
  ];
  merchant.cashRegister.sessions.push(frontDrawer, barDrawer);
  const cash = { paymentMethod: "CASH_ON_COUNTER", cashSessionId: frontDrawer.id };
  await post("pos/payment", "k1", { ...cash, orderId: 1201, amountPaid: 76_000 });
  await post("1201/void", "k2", { reason: "Cold", pin: "111222" }, "KMGBAR1");
  expect([frontDrawer, barDrawer].map((each) => expectedCash(each, merchant))).toEqual([
    376_000, 224_000,
  ]);
});

test("a drawer can't be closed while a till may still report payments for its orders", async () => {
  const { floor, cashRegister } = backend.merchant;
  const drawer = { branchId: "B001", openedBy: "", openedAt: "", movements: [], notes: [] };
  const frontDrawer = {
    ...drawer,
    id: 501,
    terminalId: "11",
    status: "OPEN",
    openingCash: 0,
  } as const;
  cashRegister.sessions.push(frontDrawer);
  const close = async () => {
    const path = `cash-registers/sessions/${frontDrawer.id}/close`;
    const { status, code } = await post(`../${path}`, "", { actualCash: 0 });
    return code ?? status;
  };
  const table = floor.tables.find(({ tableNumber }) => tableNumber === "A1");
  const seat = { status: "OCCUPIED", statusSince: new Date().toISOString() };
  if (table) Object.assign(table, seat);
  await post("pos", "k1", sale("c1", "KMG-1"));
  expect(await close()).toBe("OPEN_POS_ORDERS");

  // These guests have left. They must have paid by transfer, which tills don't report. The next
  // order has no table, so it counts as unpaid only once a till has tried to report a payment for
  // it.
  if (table) Object.assign(table, { ...seat, statusSince: new Date(0).toISOString() });
  const { data } = await post("pos", "k2", { ...sale("c2", "KMG-2"), tableNumber: "" });
  const payment = { orderId: data.id, paymentMethod: "QRIS", amountPaid: 210_000 };
  expect((await post("pos/payment", "k3", { ...payment, pin: "0" })).status).toBe(403);
  expect(await close()).toBe("OPEN_POS_ORDERS");
  await post("pos/payment", "k3", payment);
  expect(await close()).toBe(200);
});

test("a voided dish is refunded once, and only what was paid in cash comes out of the drawer", async () => {
  const { merchant } = backend;
  const items = [
    { menuId: 12, name: "Soto", quantity: 1, unitPrice: 32_000, notes: "" },
    { menuId: 13, name: "Nasi", quantity: 1, unitPrice: 48_000, notes: "" },
    { name: "Kue ulang tahun", quantity: 1, unitPrice: 20_000, notes: "" },
  ];
  const order = merchant.orders[0];
  if (order) Object.assign(order, { source: "POS", items });
  const drawer = { branchId: "B001", openedBy: "", openedAt: "", movements: [], notes: [] };
  const frontDrawer = {
    ...drawer,
    id: 501,
    terminalId: "11",
    status: "OPEN",
    openingCash: 0,
  } as const;
  merchant.cashRegister.sessions.push(frontDrawer);
  const cash = { paymentMethod: "CASH_ON_COUNTER", cashSessionId: frontDrawer.id };
  await post("pos/payment", "k1", { ...cash, orderId: 1201, amountPaid: 105_000 });

  const reportChange = async (change: object) => {
    const body = JSON.stringify({ no: order?.orderNumber, ...change });
    const headers = { "x-terminal-code": "KMGKSR1" };
    await fetch(`${backend.url}/order/finish`, { method: "POST", headers, body });
  };
  const voidSoto = { action: "void", voidLines: [{ id: "12", qty: 1 }] };
  await reportChange({ ...voidSoto, client_id: "till A" });
  await reportChange({ ...voidSoto, client_id: "till B" });
  await reportChange({
    action: "void",
    voidLines: [{ id: "custom-1", qty: 1 }],
    client_id: "cake",
  });
  expect(expectedCash(frontDrawer, merchant)).toBe(53_000);
  const response = await fetch(`${backend.url}/main/get-sales?branchId=B001&limit=1`);
  const [sold] = (await response.json()).data.items;
  expect(sold).toMatchObject({
    subtotal: 48_000,
    grandTotal: 53_000,
    paidAmount: 53_000,
    items: [{}],
  });
  expect(sold).not.toHaveProperty("status");
  // A refund that was paid in cash stays so when the payment's method is corrected.
  await reportChange({ action: "change-payment", method: "QRIS", client_id: "c1" });
  expect(expectedCash(frontDrawer, merchant)).toBe(-52_000);
});

test("a dish that isn't on the menu is refunded once, whichever till does it first", async () => {
  const gift = { type: "CUSTOM", customName: "Gift wrap", customPrice: 20_000, quantity: 1 };
  const items = [...sale("c1", "KMG-1").items, gift];
  const { id } = (await post("pos", "k1", { ...sale("c1", "KMG-1"), items })).data;
  await post("pos/payment", "k2", { orderId: id, paymentMethod: "QRIS", amountPaid: 300_000 });
  const readDishes = async () => {
    const response = await fetch(`${backend.url}/main/get-sales?branchId=B001&limit=1`);
    return (await response.json()).data.items[0].items as { menuId: string; name: string }[];
  };
  const refund = async (dish: string) => {
    const change = { action: "void", no: "KMG-1", voidLines: [{ id: dish, qty: 1 }] };
    const body = JSON.stringify({ ...change, client_id: dish });
    await fetch(`${backend.url}/order/finish`, { method: "POST", body });
    return refundedOf(backend.merchant.orders.at(-1) as DemoOrder);
  };
  const dish = (await readDishes()).find(({ name }) => name === gift.customName);
  expect(await refund(dish?.menuId ?? "")).toBe(20_000);
  expect((await readDishes()).map(({ name }) => name)).not.toContain(gift.customName);
  // The till that sold these dishes has ids of its own for them.
  expect(await refund("custom-1")).toBe(170_000);
  expect(await refund("custom-2")).toBe(170_000);
});

test("a voucher for the delivery fee doesn't lower the tax and service charge of the dishes", async () => {
  const { id } = (await post("pos", "k1", sale("c1", "KMG-1"))).data;
  const payment = { orderId: id, paymentMethod: "QRIS", amountPaid: 212_000 };
  await post("pos/payment", "k2", { ...payment, voucherCode: "GRATISONGKIR" });
  const response = await fetch(`${backend.url}/main/get-sales?branchId=B001&limit=1`);
  const [sold] = (await response.json()).data.items;
  expect(sold).toMatchObject({ voucherAmount: 0, serviceCharge: 10_000, tax: 19_820 });
});

test("a voided dish returns to the stock once, alone or with its whole sale", async () => {
  const { catalogue, orders } = backend.merchant;
  const dish = catalogue.items.find(({ name }) => name === "Roti Bakar");
  const items = [{ type: "MENU", menuId: dish?.id, quantity: 3, addons: [] }];
  const { id } = (await post("pos", "k1", { ...sale("c1", "KMG-1"), items })).data;
  await post("pos/payment", "k2", { orderId: id, paymentMethod: "QRIS", amountPaid: 84_000 });
  const voidOne = async (client_id: string) => {
    const change = {
      action: "void",
      no: "KMG-1",
      voidLines: [{ id: `${dish?.id}`, qty: 1 }],
      client_id,
    };
    await fetch(`${backend.url}/order/finish`, { method: "POST", body: JSON.stringify(change) });
    return dish?.stockQty;
  };
  expect([dish?.stockQty, await voidOne("v1"), await voidOne("v1")]).toEqual([15, 16, 16]);
  await post(`${id}/void`, "k3", { reason: "Cold", pin: "111222" });
  expect(orders.at(-1)?.status).toBe("CANCELLED");
  expect([dish?.stockQty, await voidOne("v2")]).toEqual([18, 18]);
});

test("a refund for an earlier sale comes out of the open drawer, never out of a counted one", async () => {
  const { merchant } = backend;
  const drawer = { branchId: "B001", openedBy: "", openedAt: "", movements: [], notes: [] };
  const frontDrawer: DemoCashSession = {
    ...drawer,
    id: 501,
    terminalId: "11",
    status: "OPEN",
    openingCash: 900_000,
  };
  merchant.cashRegister.sessions.push(frontDrawer);
  const isCash = ({ branchId, payments, paymentStatus }: DemoOrder) =>
    branchId === "B001" && paymentStatus === "PAID" && payments[0]?.method === "CASH_ON_COUNTER";
  const [first, second] = merchant.books.sales.filter(isCash);
  const voidSale = async (sale?: DemoOrder) => {
    const body = { action: "void", no: sale?.orderNumber, client_id: sale?.clientId };
    const headers = { "x-terminal-code": "KMGKSR1" };
    await fetch(`${backend.url}/order/finish`, {
      method: "POST",
      headers,
      body: JSON.stringify(body),
    });
  };
  await voidSale(first);
  const left = 900_000 - (first?.total ?? 0);
  expect(expectedCash(frontDrawer, merchant)).toBe(left);
  frontDrawer.status = "CLOSED";
  await voidSale(second);
  expect(second?.paymentStatus).toBe("VOIDED");
  expect(expectedCash(frontDrawer, merchant)).toBe(left);

  // Once a drawer is counted, payments into it aren't refunded from it either.
  frontDrawer.status = "OPEN";
  const cash = { paymentMethod: "CASH_ON_COUNTER", cashSessionId: frontDrawer.id };
  await post("pos/payment", "k1", { ...cash, orderId: 1201, amountPaid: 76_000 });
  frontDrawer.status = "CLOSED";
  await post("1201/void", "k2", { reason: "Cold", pin: "111222" }, "KMGKSR1");
  expect(expectedCash(frontDrawer, merchant)).toBe(left + 76_000);
});

test("a QRIS payment is confirmed at the third request for its own sale", async () => {
  const checkPayment = async (clientId: string) => {
    const body = JSON.stringify({ refCode: "QRIS-473456", total: 50000, clientId });
    const response = await fetch(`${backend.url}/order/view`, { method: "POST", body });
    const { data } = await response.json();
    return `${data.salesNum} ${data.status}`;
  };
  const answers = [];
  for (const clientId of ["c1", "c1", "c2", "c1", "c2"]) answers.push(await checkPayment(clientId));
  expect(answers).toEqual(["INV-1 OPEN", "INV-1 OPEN", "INV-2 OPEN", "INV-1 PAID", "INV-2 OPEN"]);
});

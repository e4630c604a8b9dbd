/*
 * Sends requests to a demo backend over HTTP as tills do, then checks the answers and what the
 * requests leave behind. Requests for which the answer's data are enough go through `send`; tests
 * that need a status or a signed-in user call `fetch` themselves. The effects are read from
 * `backend.merchant`, the live state behind the server, or from the HTML of the demo page. Some
 * tests also change an order there before they send anything.
 */
import { type DemoBackend, startDemoBackend } from "./backend";
import { refundedOf } from "./refunds";

let backend: DemoBackend;
// A new backend for each test, so balances, quotas and used idempotency keys don't carry over, and
// "k1" can be used again.
beforeEach(async () => {
  backend = await startDemoBackend();
});
afterEach(() => backend.close());

/**
 * Sends as one till of branch B001 and returns only the answer's `data`. The status is dropped,
 * and a refusal looks like an empty object, because `wrapAnswer` gives refusals empty data.
 */
async function send(path: string, key: string, body: object) {
  const headers = {
    "idempotency-key": key,
    "x-branch-id": "B001",
    "x-terminal-code": "KMGKSR1",
  };
  const response = await fetch(`${backend.url}/${path}`, {
    method: "POST",
    headers,
    body: JSON.stringify(body),
  });
  return (await response.json()).data;
}

const TOPUP_PATH = "member-deposit-withdrawal/topup";

test("a repeated request is booked once for each key, even if its first answer was lost", async () => {
  const topUp = { memberId: "MC101", amount: 50000 };
  // The connection drops after the request was handled: the till sees an error, but the amount is
  // booked. The balance was 150000, so the repeat must answer 200000; booking twice would give
  // 250000.
  backend.answerNext(`POST ${TOPUP_PATH}`, { drop: "after" });
  await expect(send(TOPUP_PATH, "k1", topUp)).rejects.toThrow();
  expect(await send(TOPUP_PATH, "k1", topUp)).toMatchObject({ saldo: 200000 });
  expect(await send(TOPUP_PATH, "k2", { ...topUp, type: "withdraw" })).toMatchObject({
    saldo: 150000,
  });
  // `toMatchObject` also compares the array's length, so this proves that the repeat of k1 wasn't
  // stored a second time.
  expect(backend.merchant.received).toMatchObject([
    { path: TOPUP_PATH, key: "k1", body: topUp, terminalCode: "KMGKSR1", branchId: "B001" },
    { path: TOPUP_PATH, key: "k2" },
  ]);
});

test("an idempotency key can't be used for another request", async () => {
  // All four use one key. The refused first body isn't stored, so it leaves the key free. The
  // second is booked. The third has the same fields in another order, which counts as equal, so it
  // gets the first answer. The fourth has a further field and is refused.
  const bodies = [
    { memberId: "MC101", amount: 0 },
    { memberId: "MC101", amount: 50000 },
    { amount: 50000, memberId: "MC101" },
    { memberId: "MC101", amount: 50000, paymentMethod: "Tunai" },
  ];
  const answers = [];
  for (const body of bodies) {
    const init = { method: "POST", headers: { "idempotency-key": "k1" } };
    const response = await fetch(`${backend.url}/${TOPUP_PATH}`, {
      ...init,
      body: JSON.stringify(body),
    });
    const { error, data } = await response.json();
    answers.push([response.status, error ?? data.saldo]);
  }
  expect(answers).toEqual([
    [422, "VALIDATION_ERROR"],
    [200, 200000],
    [200, 200000],
    [409, "IDEMPOTENCY_KEY_REUSED"],
  ]);
});

test("a member is registered once, even if their top-up was sent first", async () => {
  // This is the backend's own array, so members that are added later show up in it.
  const { customers } = backend.merchant;
  const before = customers.length;
  await send(TOPUP_PATH, "k1", { memberId: "M123456", amount: 20000 });
  // Two different keys, so the stored answers can't prevent a duplicate here: the member has to be
  // recognised by `memberId`.
  for (const key of ["k2", "k3"]) {
    await send("erp/member", key, { memberId: "M123456", name: "Ani", phone: "081200009999" });
  }
  expect(customers.slice(before)).toMatchObject([
    { tillKey: "M123456", name: "Ani", branchId: "B001", depositBalance: 20000 },
  ]);
});

test("an expense is booked once, however many reports a till sends about it", async () => {
  const expenses = "v1/push/branch-expenses";
  await send(expenses, "k1", { rowId: "EX-1", table: "tr_branchexpense", op: "insert" });
  await send(expenses, "k2", { rowId: "EX-1", amount: -25000, coaName: "Es" });
  // This late report has no amount. It must neither add a second expense nor clear the amount from
  // k2.
  await send(expenses, "k3", { rowId: "EX-1", table: "tr_branchexpense", op: "insert" });
  expect(backend.merchant.floor.expenses).toMatchObject([
    { clientExpenseId: "1", amount: -25000, account: "Es", terminalId: "11" },
  ]);
  expect(backend.merchant.received).toHaveLength(3);
});

test("an approval can be sent before its expense", async () => {
  const expenses = "v1/push/branch-expenses";
  const approval = { op: "expense-approve", approvedBy: "1", approvedAt: "2026-12-23T05:00:00Z" };
  await send(expenses, "k1", { rowId: "EX-1", ...approval });
  // The approval alone creates no expense, but it must be kept until k2 brings the amount.
  expect(backend.merchant.floor.expenses).toEqual([]);
  const spent = { amount: -25000, note: "Es batu", date: "2026-12-23T04:00:00Z" };
  await send(expenses, "k2", { rowId: "EX-1", ...spent });
  const page = await (await fetch(`${backend.url}/demo`)).text();
  // The `s` flag lets the dot match line breaks, since the note and the approver may be on
  // different lines of the page.
  expect(page).toMatch(/Es batu.*approved by Ratna/s);
});

test("the demo page shows what tills have sent, but no PIN", async () => {
  await send("order/finish", "k1", { salesNum: "TRX-1", note: "<img src=x>", pin: "909090" });
  const page = await (await fetch(`${backend.url}/demo`)).text();
  expect(page).toContain("TRX-1");
  expect(page).not.toContain("<img");
  expect(page).not.toContain("909090");
});

test("the demo page shows members' top-ups, and changes of a sale after its payment", async () => {
  const order = backend.merchant.orders.find(({ id }) => id === 1201);
  // The dish gets the menu id 12, so that the void line with the id "12" below finds it.
  if (order) Object.assign(order, { source: "POS", items: [{ ...order.items[0], menuId: 12 }] });
  await send(TOPUP_PATH, "dep-1", { memberId: "MC101", amount: 50000 });
  const voidReport = {
    action: "void",
    no: "TO-1201",
    voidLines: [{ id: "12", qty: 1 }],
    client_id: "v1",
  };
  await send("order/finish", "", voidReport);
  // The same void again under the key v1, now with a reason. The page must still list it once.
  await send("order/finish", "v1", { ...voidReport, reason: "Cold" });
  await send("order/finish", "", { action: "change-payment", no: "TO-1201", method: "QRIS" });
  const page = await (await fetch(`${backend.url}/demo`)).text();
  // Tags become spaces, so the pattern sees only text; `{2}` stands for two spaces in a row. `\s`
  // also matches a no-break space after "Rp".
  expect(page.replace(/<[^>]*>/g, " ")).toMatch(
    /Dewi Anggraini · MC101 .* · KMGKSR1 · \+Rp\s50.000 · {2}dep-1\s+Rp\s200.000/,
  );
  expect(page.match(/The till: [^<]*/g)).toEqual([
    "The till: void 1 × Es Kopi Susu",
    "The till: paid by QRIS instead",
  ]);
});

test("a voided dish is refunded at the price that its guests have paid", async () => {
  const order = backend.merchant.orders.find(({ id }) => id === 1201);
  if (!order) throw new Error("There is no such order.");
  // The line costs 3 × 15000 − 5000 = 40000, which is exactly the payment below.
  const soto = {
    menuId: 12,
    name: "Soto",
    quantity: 3,
    unitPrice: 15_000,
    notes: "pedas; disc-5000",
  };
  const payments = [{ method: "CASH_ON_COUNTER", amount: 40_000, tip: 0, paidAt: "" }];
  // `refundDishes` gives money back only for an order that is PAID.
  Object.assign(order, { source: "POS", items: [soto], payments, paymentStatus: "PAID" });
  const voidOne = { action: "void", no: "TO-1201", voidLines: [{ id: "12", qty: 1 }] };
  await send("order/finish", "", { ...voidOne, client_id: "v1" });
  // The two pieces left are worth 40000 × 2 / 3, rounded to 26667, so 40000 − 26667 = 13333 is
  // refunded.
  expect(refundedOf(order)).toBe(13_333);
  // Only two pieces are left, so the three voided here are capped at two. With no dish left, the
  // rest of the payment is refunded: 40000 − 13333 = 26667. The rounding thus loses nothing.
  await send("order/finish", "", {
    ...voidOne,
    voidLines: [{ id: "12", qty: 3 }],
    client_id: "v2",
  });
  expect(refundedOf(order)).toBe(40_000);
});

test("a till gets members, vouchers and cancel reasons of its own branch only", async () => {
  const headers = { authorization: `Bearer ${backend.signIn("bima").accessToken}` };
  const request = async (path: string) =>
    (await (await fetch(`${backend.url}/api/merchant/${path}`, { headers })).json()).data;
  expect(await request("customers/search?q=Olivia%20Chen&branchId=B001")).toEqual([]);
  expect(await request("customers/search?q=Olivia%20Chen&branchId=B004")).toHaveLength(1);
  // `send` names a till of B001, so these two requests ask from that branch.
  expect(await send("erp/member/balance-deposit", "", { memberId: "MC103" })).toEqual({});
  expect(await send("posv1/qel-voucher/validate", "", { code: "GIFT25" })).toMatchObject({
    valid: false,
  });
  const reasons = await request("cancel-reasons?branchId=B004");
  expect(reasons).toHaveLength(5);
  expect(reasons).toContainEqual({ id: 5, name: "Training", isActive: false });
});

test("a voucher that was redeemed before its sale had a number is redeemed once", async () => {
  // The live voucher object, so `quota` below shows each change. It starts at 20.
  const voucher = backend.merchant.floor.vouchers.find(({ code }) => code === "TEMAN15");
  const request = (operation: string, key: string, salesNum = "") =>
    send(`posv1/qel-voucher/${operation}`, key, { code: "TEMAN15", salesNum });
  await request("burn", "k1");
  expect(voucher?.quota).toBe(19);
  await request("unlock", "k2");
  expect(voucher?.quota).toBe(20);
  // From 20 again, these three requests together must take exactly one from the quota. Each has
  // its own key, so none is answered from a stored request.
  await request("burn", "k3");
  await request("burn", "k4", "S1");
  await request("unlock", "k5");
  expect(voucher?.quota).toBe(19);
});

test("a reservation can't be cancelled once its guests are seated", async () => {
  const headers = { authorization: `Bearer ${backend.signIn("bima").accessToken}` };
  const cancel = async (id: number) => {
    const url = `${backend.url}/api/merchant/reservations/${id}/cancel`;
    return (await fetch(url, { method: "PUT", headers })).status;
  };
  // The array's items are awaited in order: 301 is confirmed and can be cancelled, 304 is seated
  // and is refused with 409.
  expect([await cancel(301), await cancel(304)]).toEqual([200, 409]);
  expect(backend.merchant.reservations.map(({ id, status }) => [id, status])).toContainEqual([
    304,
    "SEATED",
  ]);
});

import { expect, storeValue, test } from "./device";
import { bindBrowser, openFromMenu, signInOnPage } from "./userSteps";

/** A sale that was made offline, as an entry of the till's queue. */
function createQueuedSale(number: number, grandTotal: number) {
  const salesNum = `TRX-B001-KMGKSR1-20260301-000${number}-3FA2`;
  const items = [{ menuId: "custom-1", name: "Nasi Bungkus", qty: 1, price: grandTotal }];
  return {
    id: `order-c${number}`,
    kind: "order",
    status: "antre",
    createdAt: `2026-03-01T02:0${number}:00.000Z`,
    payload: {
      salesNum,
      client_id: `c${number}`,
      mode: "TAKE_AWAY",
      method: "Tunai",
      items,
      grandTotal,
      total: grandTotal,
      payments: [{ method: "Tunai", amount: grandTotal }],
    },
  };
}

test("sales that were made offline reach the backend once each when the network is back", async ({
  page,
  context,
  backend,
}) => {
  await bindBrowser(page, backend);
  await storeValue(
    page,
    "tamboru.sync.outbox",
    JSON.stringify([
      createQueuedSale(1, 15_000),
      createQueuedSale(2, 27_500),
      createQueuedSale(3, 42_000),
    ]),
  );
  await page.reload();
  // The sign-in starts a push, which must fail for now.
  const endFailure = backend.answerAlways("POST api/merchant/orders/pos", { status: 503 });
  await signInOnPage(page, backend, "bima");
  await openFromMenu(page, "Settings");
  await page.getByRole("button", { name: /^Sync/ }).click();

  await page.getByRole("button", { name: "Pull Now" }).click();
  await expect(page.getByText(/Pull done - \d{3,} rows \(menus 1\d\d, tables \d+/)).toBeVisible();

  await context.route("**/api/**", (route) => route.abort());
  const push = page.getByRole("button", { name: "Push Now" });
  await push.click();
  await expect(page.getByText("Push done - 0 sent, 3 failed.")).toBeVisible();
  await context.unroute("**/api/**");
  endFailure();

  // The backend stores the next sale, but its answer is lost.
  backend.answerNext("POST api/merchant/orders/pos", { drop: "after" });
  await push.click();
  await expect(async () => {
    await push.click();
    await expect(page.getByText("Push done - 0 sent, 0 failed.")).toBeVisible({ timeout: 500 });
  }).toPass();

  const orders = backend.merchant.orders.filter(({ clientId }) => /^c\d$/.test(clientId ?? ""));
  expect(orders.map(({ clientId, paymentStatus }) => [clientId, paymentStatus]).sort()).toEqual([
    ["c1", "PAID"],
    ["c2", "PAID"],
    ["c3", "PAID"],
  ]);
});

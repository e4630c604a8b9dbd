import { waitFor } from "@testing-library/react-native";
import type { DemoBackend } from "../../demo/backend";
import { newOrder, nextOrderId } from "../../demo/orders";
import { connectDevice, signIn } from "../../tests/unit/device";
import { getWsConnected, startRealtime, stopRealtime } from "../backend/realtime/channels";
import { initDb } from "../base/db/database";
import { setLang } from "../base/i18n/language";
import { unitNotifications } from "../platform/notifications.unit";
import { setDeviceRole } from "../session/device/deviceRole";
import { markOrdersKnown, notifyOfMissedOrders } from "../shop/onlineOrders/orderNews";
import { areOrdersUnseen } from "../shop/onlineOrders/unseenOrders";
import "./wiring";

let backend: DemoBackend;
beforeAll(async () => {
  setLang("en");
  setDeviceRole("kasir");
  await initDb();
  backend = await connectDevice();
  signIn(backend);
});
afterAll(async () => {
  stopRealtime();
  await backend.close();
});

async function waitUntil(isFulfilled: () => boolean): Promise<void> {
  while (!isFulfilled()) await new Promise((resolve) => setTimeout(resolve, 20));
}

/** Adds a guest's order to the backend, without a live message about it. */
function placeOrder(orderNumber: string, createdAt = new Date().toISOString()): void {
  const { orders } = backend.merchant;
  const items = [{ name: "Kopi", quantity: 1, unitPrice: 18_000, notes: "" }];
  const id = nextOrderId(orders);
  const placed = newOrder({ id, branchId: "B001", source: "ONLINE", orderNumber, items });
  orders.push({ ...placed, createdAt });
}

const listAnnouncedOrders = () =>
  unitNotifications.shown
    .filter(({ title }) => title === "New online order")
    .map(({ body }) => body);

test("online orders that were placed during a short outage are announced once the till is connected again", async () => {
  // This order is 20 hours old and was never accepted, so it must not be announced.
  placeOrder("TO-7", new Date(Date.now() - 20 * 3_600_000).toISOString());
  // An order of yesterday had the same number as one of today.
  const orderedAt = new Date(Date.now() - 24 * 3_600_000).toISOString();
  markOrdersKnown([{ code: "TO-8", orderedAt }]);
  startRealtime();
  await waitUntil(getWsConnected);
  backend.merchant.events.publish({ type: "online-order-incoming", payload: { code: "TO-1201" } });
  await waitUntil(() => listAnnouncedOrders().length === 1);
  for (const code of ["TO-8", "TO-9"]) {
    backend.cutChannels();
    placeOrder(code);
    await waitUntil(() => listAnnouncedOrders().includes(code));
  }
  // The backend may need some seconds after an outage.
  backend.answerNext("GET api/merchant/orders/active", { status: 503 });
  placeOrder("TO-10");
  await notifyOfMissedOrders();
  await waitUntil(() => listAnnouncedOrders().includes("TO-10"));
  // The long list of the branch's sales isn't needed for this, so it may fail.
  const endFailure = backend.answerAlways("GET main/get-sales", { status: 503 });
  placeOrder("TO-11");
  await notifyOfMissedOrders();
  await waitUntil(() => listAnnouncedOrders().includes("TO-11"));
  endFailure();
  expect(listAnnouncedOrders()).toEqual(["TO-1201", "TO-8", "TO-9", "TO-10", "TO-11"]);
  expect(areOrdersUnseen()).toBe(true);
}, 20_000);

test("missed orders are also announced on a till whose clock is 13 hours ahead", async () => {
  const now = Date.now;
  jest.spyOn(Date, "now").mockImplementation(() => now() + 13 * 3_600_000);
  placeOrder("TO-12");
  await notifyOfMissedOrders();
  jest.restoreAllMocks();
  await waitFor(() => expect(listAnnouncedOrders()).toContain("TO-12"));
});

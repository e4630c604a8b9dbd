import { act, fireEvent, render, screen } from "@testing-library/react-native";
import type { DemoBackend } from "../../../demo/backend";
import { newOrder, nextOrderId } from "../../../demo/orders";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import "../../app/wiring";
import { setNotif } from "../../backend/notifications/preferences";
import { getWsConnected, startRealtime, stopRealtime } from "../../backend/realtime/channels";
import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setDeviceRole } from "../../session/device/deviceRole";
import { openRoute } from "../navigation";

let backend: DemoBackend;

beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  setLang("en");
  setDeviceRole("dapur");
  setNotif({ autoPrintKitchen: false });
  await initDb();
  await exec(`DELETE FROM tr_kitchenticket; DELETE FROM tr_shiftlog;
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn) VALUES ('s', 'B001', 'open', '2026')`);
  startRealtime();
  renderApp();
  await waitUntil(getWsConnected);
});
afterEach(async () => {
  stopRealtime();
  await backend.close();
});

const renderApp = () =>
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn bound />
    </DeviceScreen>,
  );

const pause = (ms: number) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));

async function waitUntil(condition: () => unknown): Promise<void> {
  while (!condition()) await pause(20);
}

/** Adds orders of other tills to the demo backend and sends the message about new orders. */
async function addOrders(count: number, status = "PENDING"): Promise<void> {
  const { orders } = backend.merchant;
  const items = [{ name: "Kopi", quantity: 1, unitPrice: 18_000, notes: "" }];
  for (let number = 0; number < count; number += 1) {
    const id = nextOrderId(orders);
    orders.push(
      newOrder({ id, branchId: "B001", source: "POS", orderNumber: `S-${id}`, items, status }),
    );
  }
  await sendOrderMessage();
}

const sendOrderMessage = () =>
  act(async () => {
    await fetch(`${backend.url}/demo/events`, { method: "POST", body: "{}" });
  });

const hasText = (text: string | RegExp) => () => screen.queryByText(text);

/** What the header shows for the demo backend's own two orders. */
const INITIAL_HEADER = "2 tiket - 1 New - 1 Cooking";

/** How many timers and connections are open. Shows whether the app has closed its own. */
const countOpenResources = () =>
  process.getActiveResourcesInfo().filter((name) => /Timeout|TCPSocket/.test(name)).length;

test("after 210 tickets and two outages, 200 tickets are left and all timers and connections are closed", async () => {
  await waitUntil(hasText(INITIAL_HEADER));
  await pause(1500);
  const before = countOpenResources();
  await addOrders(20, "READY");
  await addOrders(60);
  await waitUntil(hasText("82 tiket - 61 New - 1 Cooking"));
  for (const shown of ["147 tiket - 126 New - 1 Cooking", "200 tiket - 191 New - 1 Cooking"]) {
    backend.cutChannels();
    await addOrders(65);
    await waitUntil(hasText(shown));
  }
  for (let visit = 0; visit < 3; visit += 1) {
    act(() => openRoute("Printers"));
    await pause(100);
    act(() => openRoute("Kitchen"));
    await pause(100);
  }
  await waitUntil(() => countOpenResources() <= before);
}, 30_000);

test("a ticket can be cooked and served, and disappears when its order is voided", async () => {
  await addOrders(1);
  const [addedOrder] = backend.merchant.orders.slice(-1);
  const no = addedOrder?.orderNumber;
  const cardName = { name: new RegExp(`^${no}`) };
  await waitUntil(hasText(`Kitchen Tickets: ${no}`));
  await waitUntil(() => screen.queryByRole("button", cardName));
  fireEvent.press(screen.getByRole("button", cardName));
  await pause(400);
  fireEvent.press(screen.getByRole("button", { name: "Start Cooking" }));
  const serve = () => fireEvent.press(screen.getByRole("button", { name: "Ready to Serve" }));
  // The second tap of a double tap must not mark the order as ready: that would call the guest.
  serve();
  await pause(1600);
  expect(addedOrder?.status).toBe("IN_PROGRESS");
  serve();
  await waitUntil(() => addedOrder?.status === "READY");
  if (addedOrder) addedOrder.status = "CANCELLED";
  await sendOrderMessage();
  await waitUntil(hasText(new RegExp(`^Void: ${no} - 1x `)));
  expect(screen.queryByRole("button", cardName)).toBeNull();
});

test("an order that another kitchen has served during an outage isn't shown as new", async () => {
  await waitUntil(hasText(INITIAL_HEADER));
  backend.cutChannels();
  const waiting = backend.merchant.orders.find(({ id }) => id === 1202);
  if (waiting) waiting.status = "READY";
  await sendOrderMessage();
  await waitUntil(hasText("2 tiket - 0 New - 1 Cooking"));
});

test("a cook who opens the kitchen screen again sees each dish that was voided meanwhile", async () => {
  await addOrders(1);
  const [addedOrder] = backend.merchant.orders.slice(-1);
  const no = addedOrder?.orderNumber ?? "";
  if (addedOrder?.items[0]) addedOrder.items[0].quantity = 7;
  await sendOrderMessage();
  await waitUntil(hasText("7x"));
  screen.unmount();
  if (addedOrder?.items[0]) addedOrder.items[0].quantity = 6;
  await sendOrderMessage();
  await pause(300);
  renderApp();
  await waitUntil(hasText(`Void: ${no} - 1x Kopi`));
  if (addedOrder?.items[0]) addedOrder.items[0].quantity = 5;
  await sendOrderMessage();
  await waitUntil(hasText(`Void: ${no} - 2x Kopi`));
});

test("the screen says that all orders are done only while the backend can be reached", async () => {
  const isDone = hasText("All kitchen orders are done");
  await waitUntil(hasText(INITIAL_HEADER));
  for (const each of backend.merchant.orders) each.status = "CANCELLED";
  await sendOrderMessage();
  await waitUntil(isDone);
  backend.cutChannels();
  await waitUntil(() => !isDone());
}, 15_000);

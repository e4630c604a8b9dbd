import { act, fireEvent, render, screen } from "@testing-library/react-native";
import type { DemoBackend } from "../../../demo/backend";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { connectTill } from "../../../tests/unit/device";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { stopRealtime } from "../../backend/realtime/channels";
import { deliverMessage } from "../../backend/realtime/messages";
import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { dbNowInTz } from "../../base/time/format";
import { setDeviceRole } from "../../session/device/deviceRole";
import { pushAll } from "../../sync/push/push";
import { openRoute } from "../navigation";

const pause = (ms = 400) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));
const press = async (name: string | RegExp) => {
  fireEvent.press(screen.getAllByRole("button", { name }).at(-1) as never);
  await pause();
};
const readTabCounts = () =>
  screen.getAllByRole("tab").map(({ props }) => Number(/\d+/.exec(props.accessibilityLabel)?.[0]));

const SALES_ROUTE = "GET main/get-sales";
const ACTIVE_ORDERS_ROUTE = "GET api/merchant/orders/active";

let backend: DemoBackend;

beforeEach(async () => {
  setLang("en");
  setDeviceRole("kasir");
  backend = await connectTill();
  await initDb();
  await exec(`DELETE FROM tr_shiftlog;
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn) VALUES ('s', 'B001', 'open', '2026')`);
  const items = [{ salesNum: "TRX-9", customerName: "Sinta", subtotal: 20_000 }];
  backend.answerAlways(SALES_ROUTE, { body: { data: { items } } });
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn bound />
    </DeviceScreen>,
  );
  await pause();
  act(() => openRoute("QelOrder"));
  // Waits until the live connection is open. The orders are then loaded once more.
  await pause(1500);
});
afterEach(async () => {
  stopRealtime();
  await backend.close();
});

test("an accepted order keeps its status when the sales list is loaded, and a refused change is undone", async () => {
  expect(readTabCounts()).toEqual([2, 2, 0, 0]);
  await press(/TRX-9/);
  await press("Accept Order");
  // A second tap right after the first one doesn't complete the order.
  await press("Complete");
  expect(readTabCounts()).toEqual([1, 3, 0, 0]);
  await pause(1500);
  backend.answerNext("POST order/finish", { status: 422 });
  await press("Complete");
  screen.getAllByText(/has not taken this change/);
  expect(readTabCounts()).toEqual([1, 3, 0, 0]);
  await pause(1500);
  await press("Complete");
  expect(readTabCounts()).toEqual([1, 2, 1, 0]);
  expect(screen.queryByText(/has not taken this change/)).toBeNull();
});

test("an order is only rejected with a reason, and its sheet stays open", async () => {
  await press(/TO-1201/);
  await press("Reject");
  const field = screen.getByPlaceholderText(/rejection reason/);
  fireEvent.changeText(field, "  ");
  await press("Reject");
  fireEvent.changeText(field, " Sold out ");
  await press("Reject");
  screen.getByText("Rejected by cashier - not sent to kitchen. - Sold out");
  expect(backend.merchant.orders.find(({ id }) => id === 1201)).toMatchObject({
    status: "CANCELLED",
    reason: "Sold out",
  });
  await pause(1500);
  await press("Close");
  expect(readTabCounts()).toEqual([1, 2, 0, 1]);
  fireEvent.press(screen.getByRole("tab", { name: /^Cancelled/ }));
  await pause();
  screen.getByRole("button", { name: /TO-1201/ });
});

test("of two orders with the same number, the tapped one opens", async () => {
  const sale = { salesNum: "12", subtotal: 20_000 };
  const today = dbNowInTz().slice(0, 10);
  const items = [
    { ...sale, customerName: "Sinta", salesDate: "2026-12-24 09:41:07" },
    { ...sale, customerName: "Budi", salesDate: `${today} 09:41:07` },
  ];
  backend.answerAlways(SALES_ROUTE, { body: { data: { items } } });
  act(() => deliverMessage({ type: "online-order-incoming", payload: {} }));
  await pause(1500);
  screen.getByText("Schedule: 24 Dec 2026 09:41");
  screen.getByText("Schedule: 09:41");
  await press(/Budi/);
  screen.getByText("Budi - ");
  await press("Accept Order");
  expect(readTabCounts()).toEqual([2, 3, 0, 0]);
});

test("several new-order messages cause one request, and an outage removes no order from the list", async () => {
  const countRequests = (list = ACTIVE_ORDERS_ROUTE) =>
    backend.requests.filter(({ path }) => list.endsWith(path)).length;
  const before = countRequests();
  act(() => {
    for (const code of ["TO-7", "TO-8", ""]) {
      deliverMessage({ type: "online-order-incoming", payload: { code } });
    }
  });
  screen.getByText(/check the Tamboru list/);
  // The announced orders aren't in the backend's list yet. They don't change the number of orders.
  screen.getByText("Today - 2 order - 2 new");
  await pause(1200);
  expect(countRequests()).toBe(before + 1);

  // The kitchen changes an order's status. Only the active orders are then loaded again, not the
  // branch's sales.
  const sales = countRequests(SALES_ROUTE);
  const payload = { salesNum: "TO-1201", status: "READY" };
  act(() => deliverMessage({ type: "ORDER_STATUS", payload }));
  await pause(1200);
  expect([countRequests(), countRequests(SALES_ROUTE)]).toEqual([before + 2, sales]);

  const restores = ([ACTIVE_ORDERS_ROUTE, SALES_ROUTE] as const).map((list) =>
    backend.answerAlways(list, { drop: "before" }),
  );
  act(() => deliverMessage({ type: "online-order-incoming", payload: {} }));
  await pause(1500);
  screen.getByText("Offline, waiting for server connection");
  // Nobody knows now whether there are completed or cancelled orders, so their tabs show no number.
  expect(readTabCounts()).toEqual([2, 2, Number.NaN, Number.NaN]);

  for (const restore of restores) restore();
  backend.merchant.events.publish({ type: "SHIFT_NOTICE", payload: {} });
  await pause(1500);
  expect(screen.queryByText(/^Offline/)).toBeNull();
});

/** Changes an order as the branch's other till would. */
async function changeAtOtherTill(
  id: number,
  step: "status" | "cancel",
  body: object,
): Promise<void> {
  const { accessToken } = backend.signIn("bima");
  const request = {
    method: step === "cancel" ? "POST" : "PUT",
    headers: { authorization: `Bearer ${accessToken}` },
    body: JSON.stringify(body),
  };
  const address = `${backend.url}/api/merchant/orders/${id}/${step}`;
  await act(async () => expect((await fetch(address, request)).status).toBe(200));
}

test("another till's decision is shown here, and the sheet of a cancelled order closes", async () => {
  await press(/TO-1201/);
  await changeAtOtherTill(1201, "status", { status: "ACCEPTED" });
  await pause(1500);
  screen.getByRole("button", { name: "Complete" });
  // The accepted order no longer counts as new.
  screen.getByText("Today - 1 order - 1 new");
  await changeAtOtherTill(1201, "cancel", { reason: "Sold out" });
  await pause(1500);
  expect(screen.queryByRole("button", { name: "Complete" })).toBeNull();
  screen.getByText("TO-1201 has been cancelled or completed elsewhere.");
  expect(readTabCounts()).toEqual([1, 2, 0, 0]);
});

test("an order that was rejected offline, but accepted by another till, is in progress after the push", async () => {
  await press(/TO-1201/);
  await press("Reject");
  fireEvent.changeText(screen.getByPlaceholderText(/rejection reason/), "Sold out");
  backend.answerNext("POST api/merchant/orders/{id}/cancel", { drop: "before" });
  await press("Reject");
  await changeAtOtherTill(1201, "status", { status: "ACCEPTED" });
  await pause(1500);
  expect(readTabCounts()).toEqual([1, 2, 0, 1]);
  await act(() => pushAll());
  await pause(1000);
  expect(readTabCounts()).toEqual([1, 3, 0, 0]);
});

test("an order's sheet closes when the backend refuses a change because the order is cancelled", async () => {
  await press(/TO-1201/);
  await press("Accept Order");
  await pause(1500);
  Object.assign(backend.merchant.orders.find(({ id }) => id === 1201) ?? {}, {
    status: "CANCELLED",
  });
  await press("Complete");
  expect(screen.queryByRole("button", { name: /Accept Order|Complete/ })).toBeNull();
  screen.getByText("TO-1201 has been cancelled or completed elsewhere.");
});

test("the dashboard doesn't count an order that another till accepts while the list is loading", async () => {
  const order = backend.merchant.orders.find(({ id }) => id === 1201);
  if (!order) throw new Error("The merchant has no such order.");
  const countRequests = () =>
    backend.requests.filter(({ path }) => ACTIVE_ORDERS_ROUTE.endsWith(path)).length;
  order.status = "CANCELLED";
  act(() => openRoute("Dashboard"));
  await pause();
  screen.getByRole("button", { name: /1 new$/ });
  order.status = "PENDING";
  const list = backend.holdNext(ACTIVE_ORDERS_ROUTE);
  act(() => deliverMessage({ type: "online-order-incoming", payload: { code: "TO-1201" } }));
  await act(() => list.arrived);
  await changeAtOtherTill(1201, "status", { status: "ACCEPTED" });
  list.send();
  await pause(1500);
  screen.getByRole("button", { name: /1 new$/ });
  const before = countRequests();
  await changeAtOtherTill(1201, "status", { status: "IN_PROGRESS" });
  await pause(1500);
  expect(countRequests()).toBe(before);
});

import { type DemoBackend, startDemoBackend } from "../../demo/backend";
import { bindDevice, connectDevice, signIn } from "../../tests/unit/device";
import { queueAnything } from "../../tests/unit/queue";
import { apiFetch } from "../backend/api/apiFetch";
import { keepOnly } from "../backend/outbox/outbox";
import { catchUp, onReconnected } from "../backend/realtime/catchUp";
import {
  isBackendThere,
  startRealtime,
  stopRealtime,
  subscribeWsStatus,
} from "../backend/realtime/channels";
import { subscribeTerminalEvents } from "../backend/realtime/eventStreams";
import { deliverMessage, onWsMessage } from "../backend/realtime/messages";
import { setLang } from "../base/i18n/language";
import { setJSON } from "../base/store";
import { resetUnitNotifications, unitNotifications } from "../platform/notifications.unit";
import { unitPrinterModule } from "../platform/printer.unit";
import { consumeKickNotice } from "../session/kickNotice";
import { clearPendingRevoke } from "../session/pendingRevoke";
import { endSession, getSession } from "../session/session";
import { publishDisplayOrder } from "../shop/displays/displayBus";
import { enqueuePrint } from "../shop/printing/printQueue";
import { occupyTable } from "../shop/tables/tableState";
import { refreshTables } from "../sync/pull/refreshTables";
import { pushOverWifi, SYNC_OPTS_KEY } from "../sync/push/autoPush";
import "./wiring";

let backend: DemoBackend;
let heard: string[] = [];
let stopListening = () => {};

beforeEach(async () => {
  backend = await connectDevice();
  heard = [];
  stopListening = onWsMessage(({ type }) => heard.push(type));
});

afterEach(async () => {
  stopListening();
  stopRealtime();
  await backend.close();
});

/** Resolves when both channels have opened. */
function opened(): Promise<void> {
  return new Promise((resolve) => {
    let count = 0;
    const unsubscribe = subscribeWsStatus((isConnected) => {
      if (isConnected) count += 1;
      if (count < 2) return;
      unsubscribe();
      resolve();
    });
  });
}

async function until(isSo: () => boolean): Promise<void> {
  while (!isSo()) await new Promise((resolve) => setTimeout(resolve, 5));
}

test.each([
  ["what was sold is told before the pull", {}, 200, true],
  ["a push that fails keeps no pull away", {}, 503, true],
  ["who pushes by hand only pulls", { autoSync: false }, 200, false],
])("after an outage: %s", async (_, options, status, isPushed) => {
  signIn(backend);
  await setJSON(SYNC_OPTS_KEY, options);
  keepOnly([]);
  queueAnything("order", { salesNum: "S1", items: [{ name: "Kopi", qty: 1, price: 18000 }] });
  if (status !== 200) backend.answerAlways("POST api/merchant/orders/pos", { status });
  await catchUp();
  const paths = backend.requests.map(({ path }) => path);
  expect(paths.indexOf("api/merchant/orders/pos")).toBe(isPushed ? 0 : -1);
  expect(paths.length).toBeGreaterThan(5);
});

test("a table that the backend missed is told after the next push", async () => {
  bindDevice(backend);
  // That has signed out whoever was there, which would end the next session as well.
  clearPendingRevoke();
  signIn(backend);
  await refreshTables();
  backend.answerNext("POST api/v1/terminals/{id}/tables/{tableId}/transition", { drop: "before" });
  await occupyTable("A3");
  await pushOverWifi();
  const table = backend.merchant.floor.tables.find(({ tableNumber }) => tableNumber === "A3");
  await until(() => table?.status === "OCCUPIED");
});

test("the channels come back with the backend, catch up once, and end with a take-over", async () => {
  let finish = () => {};
  const catchUp = jest.fn(
    () =>
      new Promise<void>((resolve) => {
        finish = resolve;
      }),
  );
  const unsubscribe = onReconnected(catchUp);
  signIn(backend);
  const start = opened();
  startRealtime();
  await start;
  backend.merchant.events.publish({ type: "SHIFT_NOTICE", payload: {} });
  backend.merchant.events.publish({ type: "NEW_SELF_ORDER", payload: {} });
  await until(() => heard.length === 2);
  expect(catchUp).not.toHaveBeenCalled();

  const port = Number(new URL(backend.url).port);
  await backend.close();
  const comeback = opened();
  backend = await startDemoBackend({ port });
  await comeback;
  expect(catchUp).toHaveBeenCalledTimes(1);
  finish();
  unsubscribe();

  backend.signIn("bima", { terminalId: "11", deviceId: "tablet" });
  backend.takeOver("KMGKSR1");
  await until(() => getSession() === null);
  expect(consumeKickNotice()).toContain("replaced by another login");
});

test("whoever the backend has just let in is online until a channel can't be had", async () => {
  signIn(backend);
  expect((await apiFetch("main/get-table", { method: "GET" })).ok).toBe(true);
  expect(isBackendThere()).toBe(true);
  await backend.close();
  startRealtime();
  await until(() => !isBackendThere());
});

test("an order for the customers reaches the display of the terminal, and no colleague", async () => {
  bindDevice(backend);
  signIn(backend);
  const start = opened();
  startRealtime();
  await start;
  const shown: unknown[] = [];
  const stop = subscribeTerminalEvents("11", ({ type, data }) => shown.push([type, data]));
  await until(() => backend.requests.some(({ path }) => path.endsWith("/events")));
  const items = [{ name: "Kopi", qty: 1, price: 18000 }];
  // The first one only opens the way for the others.
  await until(() => {
    publishDisplayOrder("A1", items, 18000);
    return shown.length > 0;
  });
  expect(shown[0]).toEqual(["order", { ticket: "A1", items, total: 18000 }]);
  backend.merchant.events.publish({ type: "SHIFT_NOTICE", payload: {} });
  await until(() => heard.length > 0);
  expect(heard).toEqual(["SHIFT_NOTICE"]);
  stop();
});

test("after an outage printers get what waits, and a silent one holds nobody up", async () => {
  signIn(backend);
  const asked: string[] = [];
  unitPrinterModule.printBt = (address) => {
    asked.push(address);
    return new Promise(() => {});
  };
  await enqueuePrint(Uint8Array.of(1), { transport: "bt", address: "AA" }, {});
  await catchUp();
  await until(() => asked.length > 0);
});

test("the app stays awake behind others for as long as somebody is signed in", async () => {
  const calls: string[] = [];
  Object.assign(unitPrinterModule, {
    printBt: async () => 0,
    startWsService: async () => calls.push("start"),
    stopWsService: async () => calls.push("stop"),
  });
  signIn(backend);
  await until(() => calls.at(-1) === "start");
  endSession();
  await until(() => calls.at(-1) === "stop");
});

test("guests' orders are announced whatever screen is open, each once", async () => {
  setLang("en");
  resetUnitNotifications();
  bindDevice(backend);
  signIn(backend);
  for (const type of ["online-order-incoming", "QEL_NEW", "ORDER_STATUS", "order_accepted"]) {
    deliverMessage({ type, payload: { code: type === "QEL_NEW" ? null : "TO-7" } });
  }
  await until(() => unitNotifications.shown.length > 1);
  expect(unitNotifications.shown).toMatchObject([
    { title: "New online order", body: "TO-7", data: { code: "TO-7" } },
    { title: "New online order", body: expect.stringContaining("arrived"), data: { code: "" } },
  ]);
});

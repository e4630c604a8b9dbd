/*
 * Checks what the app's services do as the root's state changes, with the hook rendered against a
 * demo backend. One test follows the live channels, the other the clean-up of vouchers at the
 * start. Both use real time, so they wait for conditions or pause briefly.
 */
import { renderHook } from "@testing-library/react-native";
import { connectTill } from "../../tests/unit/device";
import { waitUntil } from "../../tests/unit/stoppedTime";
import { getWsConnected, stopRealtime } from "../backend/realtime/channels";
import { onWsMessage } from "../backend/realtime/messages";
import { exec, initDb } from "../base/db/database";
import { setJSON } from "../base/store";
import { listSavedBills } from "../shop/orders/savedBills";
import { applyAutoSyncPrefs } from "../sync/push/autoPush";
import { useAppServices } from "./useAppServices";

test("live channels open once, and not before the server's address is known", async () => {
  const backend = await connectTill();
  const listener = jest.fn();
  const stop = onWsMessage(listener);
  const { rerender, unmount } = renderHook(useAppServices, {
    initialProps: { ready: false, loggedIn: true, bound: true },
  });
  const pause = () => new Promise((resolve) => setTimeout(resolve, 150));
  // Leaves time for a connection that is opened too early to show itself.
  await pause();
  expect(getWsConnected()).toBe(false);
  rerender({ ready: true, loggedIn: true, bound: true });
  // The same values again must not open a second channel.
  rerender({ ready: true, loggedIn: true, bound: true });
  await waitUntil(getWsConnected);
  await pause();
  backend.merchant.events.publish({ type: "SHIFT_NOTICE", payload: { message: "Ya" } });
  await waitUntil(() => listener.mock.calls.length > 0);
  // If two channels were open, the second copy of the message would arrive during this pause.
  await pause();
  expect(listener).toHaveBeenCalledTimes(1);
  stop();
  unmount();
  // The channels and the automatic sending are stopped before the backend closes, so that they
  // don't run on into the next test.
  stopRealtime();
  applyAutoSyncPrefs({ auto: false, wifiOnly: false });
  await backend.close();
});

test("at the start, the voucher of a lost order is returned, but not that of an order that can be restored", async () => {
  const backend = await connectTill();
  await initDb();
  await exec(`INSERT INTO tr_salesvoucherusage (id, voucherCode, status) VALUES
    ('1', 'TEMAN15', 'early'), ('2', 'ULTAH50', 'early')`);
  const tea = { id: "m2", name: "Teh", basePrice: 12_000, qty: 1 };
  const voucher = { code: "TEMAN15", amount: 15_000 };
  // The unsaved order holds TEMAN15, so of the two vouchers only ULTAH50 belongs to no order.
  await setJSON("tamboru.unsavedOrder", { title: "A3", mode: "DINE IN", items: [tea], voucher });
  const { unmount } = renderHook(useAppServices, {
    initialProps: { ready: false, loggedIn: false, bound: true },
  });
  const listReturnedVouchers = () =>
    backend.requests.filter(({ path }) => path.endsWith("voucher/unlock"));
  await waitUntil(() => listReturnedVouchers().length > 0);
  expect(await listSavedBills()).toMatchObject([{ voucher }]);
  // The list must have exactly this one entry, so returning TEMAN15 as well would fail.
  expect(listReturnedVouchers()).toMatchObject([{ body: { code: "ULTAH50" } }]);
  unmount();
  await backend.close();
});

/** @jest-environment ./tests/unit/deviceInJakarta.js */
import { act, render, screen, waitFor } from "@testing-library/react-native";
import type { DemoBackend } from "../../../demo/backend";
import { newOrder } from "../../../demo/orders";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { connectTill } from "../../../tests/unit/device";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setAppActive } from "../../platform/appState.unit";
import { setDeviceRole } from "../../session/device/deviceRole";
import { openRoute } from "../navigation";

jest.mock("../../platform/network", () => ({
  readNetworkState: async () => ({ isConnected: true }),
}));

/** A longer timeout, because a new device first pulls all of the merchant's data. */
const LONG_TIMEOUT = { timeout: 10_000 };
const pause = (ms = 500) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));

let backend: DemoBackend;
beforeEach(async () => {
  setLang("en");
  setDeviceRole("kasir");
  backend = await connectTill();
  backend.merchant.books.sales = [];
  await initDb();
  await exec("DELETE FROM tr_saleshead; DELETE FROM tr_shiftlog");
});
afterEach(() => backend.close());

/** Adds a sale of another till to the demo backend. */
function addSaleOfOtherTill(id: number, total: number): void {
  const sale = newOrder({ id, branchId: "B001", source: "POS", orderNumber: `TRX-${id}` });
  const payments = [{ method: "CASH_ON_COUNTER", amount: total, tip: 0, paidAt: sale.createdAt }];
  backend.merchant.orders.push({ ...sale, total, paymentStatus: "PAID", payments });
}

test.each(["Dashboard", "Recap", "History"] as const)(
  "%s shows sales of other tills each time the screen or the app returns to the front",
  async (route) => {
    render(
      <DeviceScreen>
        <GuardedStacks loggedIn bound />
      </DeviceScreen>,
    );
    act(() => openRoute(route));
    await pause();

    act(() => openRoute("Settings"));
    addSaleOfOtherTill(1301, 61_000);
    act(() => openRoute(route));
    await waitFor(() => screen.getAllByText(/61\.000/), LONG_TIMEOUT);

    act(() => setAppActive(false));
    addSaleOfOtherTill(1302, 20_000);
    act(() => setAppActive(true));
    await waitFor(() => screen.getAllByText(/81\.000/), LONG_TIMEOUT);
    await pause();
  },
);

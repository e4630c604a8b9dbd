/*
 * Tests the customer display and the queue board by rendering the app's own navigation against a
 * demo backend. `startTerminal` binds the device, signs it in, opens the realtime channels and
 * renders, and the tests then publish events, cut the channels or store local sales. All tests
 * share `backend`, which is replaced before each of them, and `waitUntil` holds a test until the
 * screen or the backend's request log has caught up.
 */
import { act, render, screen } from "@testing-library/react-native";
import type { DemoBackend } from "../../../demo/backend";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import "../../app/wiring";
import { startRealtime, stopRealtime } from "../../backend/realtime/channels";
import { exec, initDb, run } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { builtInSettings } from "../../platform/builtInSettings";
import { saveBinding } from "../../session/binding";
import { setDeviceRoleForTag } from "../../session/device/deviceRole";
import { notifySaleSavedLocal } from "../../shop/displays/localSales";
import { refreshPairing } from "../../staff/terminal/pairing";
import { openRoute } from "../navigation";

let backend: DemoBackend;

beforeEach(async () => {
  builtInSettings.terminalApiBaseUrl = "http://backend.test";
  backend = await connectDevice();
  // Right after midnight, some orders would be of the day before.
  for (const order of backend.merchant.orders) order.createdAt = new Date().toISOString();
  setLang("en");
  // The tables must exist before they are emptied. Emptying them keeps the sales of one test out
  // of the next.
  await initDb();
  await exec("DELETE FROM tr_saleshead; DELETE FROM tr_kitchenticket");
});
afterEach(async () => {
  // Comes before the backend closes, so that the device doesn't try to reach it again.
  stopRealtime();
  await backend.close();
});

/** Binds the device to a terminal of the branch and renders the app. */
function startTerminal(terminalId: string, tag: string, paired = {}): void {
  const branch = { branchId: "B001", branchName: "Kopi Lembayung Kemang" };
  const terminal = { terminalId, terminalCode: `KMG${terminalId}`, tag };
  // `paired` is spread after the terminal's fields, so a test can add to the binding or replace
  // parts of it.
  saveBinding({ ...branch, ...terminal, ...paired, boundAt: "2026-01-01T00:00:00Z" });
  setDeviceRoleForTag(tag);
  signIn(backend);
  startRealtime();
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn bound />
    </DeviceScreen>,
  );
}

/**
 * Waits inside `act`, so that React applies the updates that arrive in the meantime.
 */
const pause = (ms: number) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));

async function waitUntil(condition: () => unknown): Promise<void> {
  // Has no limit of its own. If the condition stays false, the test's timeout ends it.
  while (!condition()) await pause(20);
}

/** How many event streams the device has opened so far. */
const countStreams = () => backend.requests.filter(({ path }) => path.endsWith("events")).length;

test("a customer display only shows the order of its till, also after it is paired with another one", async () => {
  const publishOrder = (terminalId: string, name: string) => {
    const payload = { ticket: "-", items: [{ name, qty: 1, price: 18_000 }], total: 19_800 };
    backend.merchant.events.publish({ type: "order", terminalId, payload });
  };
  startTerminal("13", "view_pelanggan", { pairedKasirId: "11" });
  await waitUntil(() => countStreams() === 1);
  // The other till's order goes first. Once "Kopi" is on the screen, "Teh" has had its chance to
  // appear, so its absence means something.
  publishOrder("15", "Teh");
  publishOrder("11", "Kopi");
  await waitUntil(() => screen.queryByText("Kopi"));
  expect(screen.queryByText("Teh")).toBeNull();
  expect(screen.getAllByText(/19\.800/).length).toBeGreaterThan(0);

  backend.pairTerminalView("13", "15");
  // The old till's order must disappear with the new pairing itself, before any event of the new
  // till.
  await act(refreshPairing);
  expect(screen.queryByText("Kopi")).toBeNull();
  await waitUntil(() => countStreams() === 2);
  // The same check with the tills swapped: now 11 is the foreign one and goes first.
  publishOrder("11", "Kopi");
  publishOrder("15", "Teh");
  await waitUntil(() => screen.queryByText("Teh"));
  expect(screen.queryByText("Kopi")).toBeNull();
});

test("a customer display without a till says so and shows no order", async () => {
  // The pairing is empty on the backend, and the binding below names no till either.
  backend.pairTerminalView("13", "");
  startTerminal("13", "view_pelanggan");
  await waitUntil(() => screen.queryByText("Disconnected"));
  expect(screen.getByText(/^Welcome/)).toBeTruthy();
});

/**
 * Stores a sale of this device. Its kitchen ticket stays new on this device, even if the kitchen
 * has served it on another device.
 */
async function storeSale(salesNum: string): Promise<void> {
  await run(
    `INSERT INTO tr_saleshead (salesNum, branchId, status, salesDate, createdAt)
     VALUES (?1, 'B001', 'paid', ?2, ?2)`,
    [salesNum, new Date().toISOString()],
  );
  // `?1` is used twice, so the sale "NEW" gets the ticket "kt-NEW".
  await run(
    "INSERT INTO tr_kitchenticket (id, salesNum, status) VALUES ('kt-' || ?1, ?1, 'Baru')",
    [salesNum],
  );
  // The rows are written past the app's own code, so the screens have to be told about the sale.
  act(() => notifySaleSavedLocal({ salesNum }));
}

test("a till's customer display leaves out orders that the kitchen has served, also during an outage", async () => {
  await storeSale("SERVED");
  startTerminal("11", "kasir");
  act(() => openRoute("CustomerDisplay"));
  await waitUntil(() => screen.queryByRole("button", { name: /^Call TO-1202/ }));
  expect(screen.queryByText("SERVED")).toBeNull();
  act(() => backend.cutChannels());
  await pause(200);
  // Stored just like "SERVED", but during the outage. It must show up, which proves that local
  // sales still count then.
  await storeSale("NEW");
  await waitUntil(() => screen.queryByText("NEW"));
  // `getByRole` throws if there is no such button, so this line is a check too: the order known
  // before the outage has to stay.
  screen.getByRole("button", { name: /^Call TO-1202/ });
  expect(screen.queryByText("SERVED")).toBeNull();
  act(() => openRoute("Idle"));
  await waitUntil(() => screen.queryByText("2 in preparation"));
}, 15_000);

test("the queue board keeps its numbers during an outage", async () => {
  startTerminal("14", "view_queue");
  await waitUntil(() => screen.queryByText("TO-1203"));
  // This sale is stored without `notifySaleSavedLocal`. Its number 0099 must stay off the board,
  // which may not fill up from local sales while it is cut off.
  const now = new Date().toISOString();
  await run(
    `INSERT INTO tr_saleshead (salesNum, queueNumber, branchId, status, salesDate, createdAt)
     VALUES ('S1', '0099', 'B001', 'paid', ?1, ?1)`,
    [now],
  );
  // Counted before the cut, so that a higher number later can only come from a stream opened
  // afterwards.
  const before = countStreams();
  act(() => backend.cutChannels());
  await waitUntil(() => screen.queryByText(/^Stale data/));
  // Leaves time for a wrong change to reach the screen. Checked at once, a missing 0099 would
  // prove little.
  await pause(200);
  expect(screen.getByText("TO-1203")).toBeTruthy();
  expect(screen.queryByText("0099")).toBeNull();
  await waitUntil(() => countStreams() > before);
  await waitUntil(() => !screen.queryByText(/^Stale data/));
}, 15_000);

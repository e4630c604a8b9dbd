import { enqueueUntyped } from "../../../tests/unit/queue";
import { markBackendReachable, trackReachability } from "../../backend/api/backendReach";
import { keepOnlyItems } from "../../backend/outbox/outbox";
import * as database from "../../base/db/database";
import { setJSON } from "../../base/store";
import * as platform from "../../platform/database";
import * as network from "../../platform/network";
import { setServerEnv } from "../../session/server";
import { saveSession } from "../../session/session";
import { applyAutoSyncPrefs, restoreAutoSyncPrefs, SYNC_OPTS_KEY, wifiOk } from "./autoPush";
import { pushAll } from "./push";

const { initDb, run } = database;

jest.mock("./push", () => ({
  pushAll: jest.fn(async () => ({ sent: 0, failed: 0 })),
  whenPushed: async () => {},
}));
jest.mock("../../platform/network", () => ({ readNetworkState: jest.fn() }));

const setNetworkState = (state: network.NetworkState) =>
  jest.mocked(network.readNetworkState).mockResolvedValue(state);

/** How many pushes start while this time passes. */
async function countPushesAfter(minutes: number): Promise<number> {
  jest.mocked(pushAll).mockClear();
  await jest.advanceTimersByTimeAsync(minutes * 60_000);
  return jest.mocked(pushAll).mock.calls.length;
}

beforeEach(async () => {
  await initDb();
  await run("DELETE FROM tr_kvoprocessqueue");
  keepOnlyItems([]);
  setServerEnv("custom");
  setNetworkState({ isConnected: true, type: "CELLULAR" });
  jest.useFakeTimers();
});
afterEach(() => {
  applyAutoSyncPrefs({ auto: false, wifiOnly: false });
  jest.useRealTimers();
});

test("pushes every five minutes while entries are queued, with only one timer", async () => {
  await restoreAutoSyncPrefs();
  await restoreAutoSyncPrefs();
  expect(await countPushesAfter(5)).toBe(0);
  const item = enqueueUntyped("attendance", {});
  item.status = "gagal";
  expect(await countPushesAfter(4.9)).toBe(0);
  expect(await countPushesAfter(5)).toBe(1);
  setServerEnv("prod");
  expect(await countPushesAfter(5)).toBe(0);
});

test("changed rows only cause a push if they have never been tried", async () => {
  await run("INSERT INTO tr_kvoprocessqueue (id, status) VALUES ('1', 'gagal')");
  await restoreAutoSyncPrefs();
  expect(await countPushesAfter(5)).toBe(0);
  await run("UPDATE tr_kvoprocessqueue SET status = 'antre'");
  expect(await countPushesAfter(5)).toBe(1);
});

test("leaves the queue to the browser tab that has the database open", async () => {
  enqueueUntyped("order", {});
  await restoreAutoSyncPrefs();
  jest.spyOn(platform, "isOpenInOtherTab").mockReturnValue(true);
  const opening = jest.spyOn(database, "initDb").mockRejectedValue(new Error("taken"));
  expect(await countPushesAfter(5)).toBe(0);
  opening.mockRestore();
  expect(await countPushesAfter(5)).toBe(1);
});

test("pushes a second after a sale, and again only while entries are sent and more are queued", async () => {
  await restoreAutoSyncPrefs();
  enqueueUntyped("attendance", {});
  expect(await countPushesAfter(1)).toBe(0);
  // The backend can't be reached: `pushAll` sends nothing.
  enqueueUntyped("order", {});
  expect(await countPushesAfter(1)).toBe(1);
  enqueueUntyped("order", {});
  enqueueUntyped("other", { op: "pos-status" });
  jest.mocked(pushAll).mockResolvedValueOnce({ sent: 1, failed: 0 });
  expect(await countPushesAfter(1)).toBe(2);
  jest.mocked(pushAll).mockImplementationOnce(async () => {
    keepOnlyItems([]);
    return { sent: 1, failed: 0 };
  });
  enqueueUntyped("other", { kind: "voucher-release" });
  // The sync screen applies the stored choice again, too.
  await restoreAutoSyncPrefs();
  expect(await countPushesAfter(1)).toBe(1);
});

test("failed entries are sent a second after the backend can be reached again, but not over and over", async () => {
  await run("INSERT INTO tr_kvoprocessqueue (id, status) VALUES ('1', 'gagal')");
  saveSession({ userId: "2" });
  await restoreAutoSyncPrefs();
  const loseConnection = () => trackReachability(Promise.reject(new Error("lost"))).catch(() => {});
  markBackendReachable();
  expect(await countPushesAfter(1)).toBe(1);
  markBackendReachable();
  expect(await countPushesAfter(0.5)).toBe(0);
  await loseConnection();
  await trackReachability(Promise.resolve({ status: 503 }));
  expect(await countPushesAfter(0.5)).toBe(0);
  await trackReachability(Promise.resolve({ status: 404 }));
  expect(await countPushesAfter(0.1)).toBe(1);
  // A request that fails each time must not start a push each time.
  await loseConnection();
  markBackendReachable();
  expect(await countPushesAfter(0.1)).toBe(0);
  expect(await countPushesAfter(0.4)).toBe(1);
});

test("a sale stays queued until a manual push if the device may not push automatically", async () => {
  applyAutoSyncPrefs({ auto: true, wifiOnly: true });
  enqueueUntyped("order", {});
  expect(await countPushesAfter(1)).toBe(0);
  applyAutoSyncPrefs({ auto: false, wifiOnly: false });
  enqueueUntyped("order", {});
  expect(await countPushesAfter(1)).toBe(0);
});

test("follows the options that the user has chosen", async () => {
  enqueueUntyped("order", {});
  await setJSON(SYNC_OPTS_KEY, { autoSync: true, syncOnWifi: true });
  await restoreAutoSyncPrefs();
  expect(await countPushesAfter(5)).toBe(0);
  setNetworkState({ isConnected: true, type: "WIFI" });
  expect(await countPushesAfter(5)).toBe(1);
  await setJSON(SYNC_OPTS_KEY, { autoSync: false });
  await restoreAutoSyncPrefs();
  expect(await countPushesAfter(5)).toBe(0);
});

test.each([
  [{ isConnected: false, type: "WIFI" }, false],
  [{ type: "ethernet" }, true],
  [{ isConnected: true, type: "UNKNOWN" }, true],
  [{ isConnected: true, type: "NONE" }, false],
  [{}, true],
])('whether a push is allowed with "Wi-Fi only" and %j: %s', async (state, isAllowed) => {
  setNetworkState(state);
  expect(await wifiOk(true)).toBe(isAllowed);
});

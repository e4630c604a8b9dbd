import type { DemoBackend } from "../../demo/backend";
import { connectTill } from "../../tests/unit/device";
import { waitUntil } from "../../tests/unit/stoppedTime";
import { apiFetchWithTimeout } from "../backend/api/apiFetch";
import { ApiPath } from "../backend/api/apiPath";
import { exec, queryFirst } from "../base/db/database";
import { logout } from "../session/session";
import { applyAutoSyncPrefs } from "../sync/push/autoPush";
import { pullMasterDataDaily } from "./dailySettings";
import "./wiring";

const MENU = "merchant/pos/menu";

/** The timers stay real: the test fakes only the date. */
const REAL_TIMERS = [
  "setTimeout",
  "clearTimeout",
  "setInterval",
  "clearInterval",
  "setImmediate",
  "nextTick",
  "queueMicrotask",
  "performance",
] as const;

let backend: DemoBackend;
beforeEach(async () => {
  jest.useFakeTimers({ now: new Date(2026, 11, 22, 20), doNotFake: [...REAL_TIMERS] });
  backend = await connectTill();
});
afterEach(async () => {
  logout();
  applyAutoSyncPrefs({ auto: false, wifiOnly: false });
  jest.useRealTimers();
  await backend.close();
});

const sendAnyRequest = () => apiFetchWithTimeout("api/merchant/profile", { method: "GET" });

test("the merchant's settings are read even if the stored session is found only after the start", async () => {
  await sendAnyRequest();
  await waitUntil(() => backend.requests.some(({ path }) => path.endsWith("pos-config")));
});

test("the first request of each day pulls the prices again; after that only a failed list is pulled again", async () => {
  const countPulls = (path: string) =>
    backend.requests.filter((each) => each.path.endsWith(path) && each.status === 200).length;
  await sendAnyRequest();
  await pullMasterDataDaily();
  const dish = backend.merchant.catalogue.items.find(({ name }) => name === "Rawon");
  if (!dish) throw new Error("There is no Rawon.");
  dish.price += 10_000;
  // After midnight, but before the shop's day ends: a bar is still open.
  jest.setSystemTime(new Date(2026, 11, 23, 1));
  await pullMasterDataDaily();
  expect(countPulls(MENU)).toBe(1);

  // The last pull has a date before today, because the device's clock is ahead of the backend's.
  await exec("UPDATE tr_sync SET pullDateTime = '2026-12-21T05:00:00.000Z'");
  await pullMasterDataDaily();
  expect(countPulls(MENU)).toBe(1);

  jest.setSystemTime(new Date(2026, 11, 23, 8));
  backend.answerNext(`GET ${ApiPath.pullPromotion}`, { status: 503, body: {} });
  await sendAnyRequest();
  await waitUntil(() => countPulls(ApiPath.pullMenuOnline) === 2);
  const sql = "SELECT price FROM ms_menu WHERE menuName = 'Rawon'";
  expect((await queryFirst<{ price: number }>(sql))?.price).toBe(dish.price);
  expect(countPulls(ApiPath.pullPromotion)).toBe(1);
  await pullMasterDataDaily();
  expect([MENU, ApiPath.pullPromotion].map(countPulls)).toEqual([2, 2]);
});

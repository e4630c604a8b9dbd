import { connectTill } from "../../tests/unit/device";
import { until } from "../../tests/unit/standingTime";
import { apiFetchInTime } from "../backend/api/apiFetch";
import { ApiPath } from "../backend/api/apiPath";
import { initDb, queryFirst } from "../base/db/database";
import { logout } from "../session/session";
import { applyAutoSyncPrefs } from "../sync/push/autoPush";
import { readMasterData } from "./dailySettings";
import "./wiring";

const MENU = "merchant/pos/menu";

/** The clock alone is the test's. */
const REAL = [
  "setTimeout",
  "clearTimeout",
  "setInterval",
  "clearInterval",
  "setImmediate",
  "nextTick",
  "queueMicrotask",
  "performance",
] as const;

test("a stored session that a slow device finds after the start brings the merchant's settings, too", async () => {
  const backend = await connectTill();
  await apiFetchInTime("api/merchant/profile", { method: "GET" });
  const isAsked = () => backend.requests.some(({ path }) => path.endsWith("pos-config"));
  await until(isAsked).finally(async () => {
    logout();
    applyAutoSyncPrefs({ auto: false, wifiOnly: false });
    await backend.close();
  });
});

test("each day's first answer brings the prices, and only a list that failed is asked for again", async () => {
  jest.useFakeTimers({ now: Date.parse("2026-12-22T13:00:00Z"), doNotFake: [...REAL] });
  const backend = await connectTill();
  await initDb();
  const ask = () => apiFetchInTime("api/merchant/profile", { method: "GET" });
  const countPulls = (path: string) =>
    backend.requests.filter((request) => request.path.endsWith(path) && request.status === 200);
  await ask();
  await readMasterData();

  const dish = backend.merchant.catalogue.items.find(({ name }) => name === "Rawon");
  if (!dish) throw new Error("There is no Rawon.");
  dish.price += 10_000;
  await readMasterData();
  expect(countPulls(MENU)).toHaveLength(1);

  jest.setSystemTime(Date.parse("2026-12-23T01:00:00Z"));
  backend.answerNext(`GET ${ApiPath.pullPromotion}`, { status: 503, body: {} });
  await ask();
  await until(() => countPulls(ApiPath.pullMenuOnline).length === 2);
  const sql = "SELECT price FROM ms_menu WHERE menuName = 'Rawon'";
  expect((await queryFirst<{ price: number }>(sql))?.price).toBe(dish.price);
  expect(countPulls(ApiPath.pullPromotion)).toHaveLength(1);
  await readMasterData();
  expect(countPulls(ApiPath.pullPromotion)).toHaveLength(2);
  expect(countPulls(MENU)).toHaveLength(2);

  logout();
  jest.useRealTimers();
  await backend.close();
});

/*
 * Checks how the merchant's type and the delivery and tip flags are filled from the profile, the
 * `ms_setting` table or the device's binding, and when listeners hear of a change. The table and
 * the binding are reset before each test, whereas the cached values and listeners live on in the
 * loaded modules. Tests that need a fresh cache therefore load the modules again through
 * `restart`.
 */
import type { DemoBackend } from "../../../demo/backend";
import { bindDevice, connectDevice } from "../../../tests/unit/device";
import { exec, initDb, query } from "../../base/db/database";
import { clearBinding, getBinding, saveBinding } from "../../session/binding";
import {
  getCachedDeliveryEnabled,
  getCachedMerchantType,
  getCachedTipEnabled,
  setCachedDeliveryEnabled,
  setCachedTipEnabled,
  subscribeDeliveryFlag,
} from "./cachedMerchant";
import { syncMerchantTypeFromProfile } from "./syncMerchant";

let backend: DemoBackend;

beforeAll(async () => {
  backend = await connectDevice();
  await initDb();
});
afterAll(() => backend.close());
beforeEach(async () => {
  await exec("DELETE FROM ms_setting");
  // Some tests save a changed terminal or merchant type, so the binding is built anew for the next
  // one.
  clearBinding();
  bindDevice(backend);
});

const answerProfile = (data: unknown) =>
  backend.answerNext("GET api/merchant/profile", { body: { success: true, data } });
const dropProfileRequest = () => backend.answerNext("GET api/merchant/profile", { drop: "before" });
const store = (name: string, value: string) =>
  exec(`INSERT INTO ms_setting (key1, key2, value1) VALUES ('Merchant', '${name}', '${value}')`);
const readStoredSettings = async () => {
  const rows = await query<{ key2: string; value1: string }>(
    "SELECT key2, value1 FROM ms_setting WHERE key1 = 'Merchant'",
  );
  // Keyed by setting name, the result doesn't depend on the order of the rows.
  return Object.fromEntries(rows.map(({ key2, value1 }) => [key2, value1]));
};

// Delivery is on unless the value says otherwise: text is trimmed and lowercased, and only the
// listed words for "off" or empty text switch it off, so "nope" means true. Null takes the
// default, true.
test.each([
  ["OFF ", false],
  [0, false],
  ["", false],
  ["nope", true],
  [null, true],
])("a delivery setting of %j means %p", (value, expected) => {
  expect(setCachedDeliveryEnabled(value)).toBe(expected);
});

// Tip works the other way round: text switches it on only if it is one of the listed words. "ya"
// isn't, so it gives false.
test.each([
  ["Y", true],
  [1, true],
  ["ya", false],
  [null, false],
])("a tip setting of %j means %p", (value, expected) => {
  expect(setCachedTipEnabled(value)).toBe(expected);
});

test("a listener is called once for each change, until it is removed", () => {
  // Starts from a known value, because the flag may have been left either way and only a real
  // change is announced.
  setCachedDeliveryEnabled(true);
  const listener = jest.fn();
  // This listener comes first, so its error would keep the next one from being called if it
  // weren't caught for each listener.
  subscribeDeliveryFlag(() => {
    throw new Error("a screen that fails");
  });
  subscribeDeliveryFlag(listener);
  // Listeners are held in a set, so adding the same function twice still gives one call per
  // change, and one `stop` removes it entirely.
  const stop = subscribeDeliveryFlag(listener);
  // "yes" is read as true, which the flag already is, so nobody is called.
  setCachedDeliveryEnabled("yes");
  setCachedDeliveryEnabled(false);
  stop();
  setCachedDeliveryEnabled(true);
  expect(listener.mock.calls).toEqual([[false]]);
});

test("the profile's settings are applied and stored, and correct the device's binding", async () => {
  const before = getBinding();
  // The settings are spread over two levels of the profile and use different spellings. "Retail"
  // becomes PRODUCT, and the null for delivery becomes the default, stored as "1".
  answerProfile({ tip_enabled: "yes", merchant: { type: "Retail", isDeliveryEnabled: null } });
  expect(await syncMerchantTypeFromProfile()).toBe("PRODUCT");
  expect(getCachedMerchantType()).toBe("PRODUCT");
  expect(await readStoredSettings()).toEqual({ Type: "PRODUCT", Delivery: "1", Tip: "1" });
  expect(getBinding()).toEqual({ ...before, merchantType: "PRODUCT" });
});

test("a profile that arrives after the device became another terminal doesn't change its binding", async () => {
  const requestCount = backend.requests.length;
  answerProfile({ type: "Jasa" });
  const syncing = syncMerchantTypeFromProfile();
  // Waits until the backend has received the request, so that the terminal changes between the
  // request and the handling of its answer.
  while (backend.requests.length === requestCount) await new Promise(setImmediate);
  saveBinding({ ...getBinding(), terminalId: "99" });
  await syncing;
  expect(getBinding()).toMatchObject({ terminalId: "99", merchantType: "RESTAURANT" });
});

test("without a profile the stored settings are used, then those of the binding", async () => {
  await store("Type", "SERVICE");
  await store("Delivery", "0");
  await store("Tip", "1");
  dropProfileRequest();
  expect(await syncMerchantTypeFromProfile()).toBe("SERVICE");
  expect([getCachedDeliveryEnabled(), getCachedTipEnabled()]).toEqual([false, true]);

  await exec("DELETE FROM ms_setting");
  saveBinding({ ...getBinding(), merchantType: "PRODUCT" });
  answerProfile({ name: "Toko" });
  expect(await syncMerchantTypeFromProfile()).toBe("PRODUCT");
  // Both flags are the reverse of the first half, which shows that without a stored row they
  // return to their defaults instead of keeping the values in memory.
  expect([getCachedDeliveryEnabled(), getCachedTipEnabled()]).toEqual([true, false]);
});

/** Loads the modules again, as a restart of the app does. */
function restart() {
  jest.resetModules();
  // Both modules are loaded after the same reset, so they share one cache: what
  // `restoreMerchantSettings` fills in is what the getters return.
  return {
    ...(require("./cachedMerchant") as typeof import("./cachedMerchant")),
    ...(require("./syncMerchant") as typeof import("./syncMerchant")),
  };
}

test("after a restart the stored settings apply without a request", async () => {
  await store("Type", "PRODUCT");
  await store("Delivery", "0");
  const requestCount = backend.requests.length;
  const app = restart();
  const openScreen = jest.fn();
  app.subscribeDeliveryFlag(openScreen);
  // The first restore turns delivery from true to false and calls the screen; the second finds the
  // value unchanged, so there is one call in total.
  await Promise.all([app.restoreMerchantSettings(), app.restoreMerchantSettings()]);
  expect([app.getCachedMerchantType(), app.getCachedTipEnabled()]).toEqual(["PRODUCT", false]);
  expect(openScreen.mock.calls).toEqual([[false]]);
  expect(backend.requests).toHaveLength(requestCount);

  const later = restart();
  const restoring = later.restoreMerchantSettings();
  // These setters run before the restore is awaited. Their values must win over the stored PRODUCT
  // and "0", even though setting delivery to true changes nothing by itself: the flag also
  // remembers that it has been set.
  later.setCachedMerchantType("jasa");
  later.setCachedDeliveryEnabled(true);
  await restoring;
  expect([later.getCachedMerchantType(), later.getCachedDeliveryEnabled()]).toEqual([
    "SERVICE",
    true,
  ]);
});

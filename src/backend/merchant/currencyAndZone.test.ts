/*
 * Checks how the branch's currency and time zone get from the profile into memory and the
 * `ms_setting` table, and when the stored row or a default takes over. One demo backend and one
 * database serve all tests. The table is emptied before each test, but the cached values and the
 * bound terminal carry over. Answers are queued before the sync call that is to receive them.
 */
import { type DemoBackend, startDemoBackend } from "../../../demo/backend";
import { exec, initDb, query } from "../../base/db/database";
import { getCachedCurrency } from "../../base/money/currency";
import { getCachedTimezone, getTimezoneShort } from "../../base/time/zone";
import { setTerminal } from "../../session/binding";
import { setCustomBaseUrl, setServerEnv } from "../../session/server";
import { syncCurrencyFromProfile, syncTimezoneFromProfile } from "./currencyAndZone";

let backend: DemoBackend;

beforeAll(async () => {
  backend = await startDemoBackend();
  setCustomBaseUrl(backend.url);
  setServerEnv("custom");
  await initDb();
});
afterAll(() => backend.close());
beforeEach(() => exec("DELETE FROM ms_setting"));

const answerProfile = (data: unknown) =>
  backend.answerNext("GET api/merchant/profile", { body: { success: true, data } });
const readStoredSettings = () => query("SELECT key2, value1, value2 FROM ms_setting ORDER BY key2");
/**
 * The values go in by column position, so their order must match the table: the two keys, then the
 * two values.
 */
const store = (name: string, value1: string, value2: string) =>
  exec(`INSERT INTO ms_setting VALUES ('Branch', '${name}', '${value1}', '${value2}', NULL)`);

// The top record of the profile is searched first, then `merchant`, then `branch`. Blank text is
// passed over, so the third case gets AUD from the branch. USD is found but turns into IDR, and
// the result is stored, not the text received.
test.each([
  [{ currency: " aud " }, "AUD", "en-AU"],
  [{ currency: "USD" }, "IDR", "id-ID"],
  [{ merchant: { currency: " " }, branch: { currency: "AUD" } }, "AUD", "en-AU"],
])("the profile %j determines the currency, which is then stored", async (data, code, locale) => {
  answerProfile(data);
  expect(await syncCurrencyFromProfile()).toEqual({ code, locale });
  expect(await readStoredSettings()).toEqual([{ key2: "Currency", value1: code, value2: locale }]);
});

test("without an answer the stored values are used, else the defaults", async () => {
  const dropBoth = () => {
    // Each sync fetches the profile itself, so the two calls need one dropped request each.
    backend.answerNext("GET api/merchant/profile", { drop: "before" });
    backend.answerNext("GET api/merchant/profile", { drop: "before" });
  };
  // The locale is left empty on purpose: en-AU in the result follows from the code AUD alone.
  await store("Currency", "AUD", "");
  await store("Timezone", "Asia/Jayapura", "");
  dropBoth();
  expect(await syncCurrencyFromProfile()).toEqual({ code: "AUD", locale: "en-AU" });
  expect(await syncTimezoneFromProfile()).toBe("Asia/Jayapura");
  await exec("DELETE FROM ms_setting");
  dropBoth();
  // With no row, the setter gets no value and returns to the default; the AUD still in memory from
  // the first half isn't kept.
  expect(await syncCurrencyFromProfile()).toEqual({ code: "IDR", locale: "id-ID" });
  expect(await syncTimezoneFromProfile()).toBe("Asia/Jakarta");
});

test("an answer for the device's former branch is ignored", async () => {
  setTerminal({ terminalCode: "T1", branchId: "1", branchName: "Perth" });
  await syncCurrencyFromProfile();
  const body = { success: true, data: { currency: "AUD", timezone: "Australia/Perth" } };
  for (const _ of [1, 2]) backend.answerNext("GET api/merchant/profile", { body, delayMs: 50 });
  // Both calls note the server and terminal before their first wait, so they hold T1 when the next
  // statement binds T2. The answers, delayed by 50 ms, then no longer match and count as an empty
  // profile.
  const late = [syncCurrencyFromProfile(), syncTimezoneFromProfile()];
  setTerminal({ terminalCode: "T2", branchId: "2", branchName: "Kemang" });
  await Promise.all(late);
  expect([getCachedCurrency().code, getCachedTimezone()]).toEqual(["IDR", "Asia/Jakarta"]);
  expect(await readStoredSettings()).not.toContainEqual(expect.objectContaining({ value1: "AUD" }));
});

test("a time zone that the device doesn't know is ignored, and the stored one is used", async () => {
  await store("Timezone", "Asia/Makassar", "");
  // `normalizeTz` gives null for this name, so the sync takes the same path as for a missing zone:
  // it reads the stored row and writes nothing.
  answerProfile({ timezone: "Mars/Base" });
  await syncTimezoneFromProfile();
  expect([getCachedTimezone(), getTimezoneShort()]).toEqual(["Asia/Makassar", "WITA"]);
  expect(await readStoredSettings()).toEqual([
    { key2: "Timezone", value1: "Asia/Makassar", value2: "" },
  ]);
});

test("after a restart without a network, the branch's currency and time zone are still used", async () => {
  await store("Currency", "AUD", "en-AU");
  // The `require` calls below load fresh modules whose caches hold defaults, as after a start. The
  // imports at the top still refer to the old ones, so the rest of this test must use the local
  // names.
  jest.resetModules();
  const { initDb }: typeof import("../../base/db/database") = require("../../base/db/database");
  const restarted: typeof import("./currencyAndZone") = require("./currencyAndZone");
  const { rp }: typeof import("../../base/money/format") = require("../../base/money/format");
  const zone: typeof import("../../base/time/zone") = require("../../base/time/zone");
  const language: typeof import("../../base/i18n/language") = require("../../base/i18n/language");
  await initDb();
  await restarted.restoreBranchSettings();
  // Only the currency is stored. The zone AWST is the default that goes with AUD, which is why the
  // currency must be restored first.
  expect([rp(45), zone.getTimezoneShort(), language.isLangLocked()]).toEqual([
    "A$45.00",
    "AWST",
    true,
  ]);

  // The currency has been refreshed meanwhile, so the stored one is out of date.
  const currency: typeof import("../../base/money/currency") = require("../../base/money/currency");
  currency.setCachedCurrency("IDR");
  // The row still says AUD, but restoring doesn't replace a currency that was set since the start.
  await restarted.restoreBranchSettings();
  expect(rp(45)).toBe("Rp 45");
});

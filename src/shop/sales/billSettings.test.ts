import { exec, initDb } from "../../base/db/database";
import { saveMerchantSetting } from "../../base/db/merchantSettings";
import { tOf } from "../../base/i18n/lookup";
import { setCachedCurrency } from "../../base/money/currency";
import { removeItem, setItem } from "../../base/store";
import { ROUNDING_STEP_KEY } from "../posConfig/keys";
import { platformFeeLabel, serviceLabel } from "./billLabels";
import {
  getPackagingFee,
  getRoundStep,
  getServiceConfig,
  getTaxRate,
  SERVICE_LEGACY,
} from "./billSettings";
import { totals } from "./totals";

beforeEach(async () => {
  await initDb();
  await exec("DELETE FROM ms_setting");
  await removeItem(ROUNDING_STEP_KEY);
  setCachedCurrency("IDR");
});

test("without settings, the branch's currency decides on tax and rounding", async () => {
  expect([await getRoundStep(), await getTaxRate()]).toEqual([100, 11]);
  setCachedCurrency("AUD");
  expect([await getRoundStep(), await getTaxRate()]).toEqual([1, 10]);
  expect([await getRoundStep("IDR"), await getTaxRate("IDR")]).toEqual([100, 11]);
  const bill = { gross: 45, roundStep: await getRoundStep(), taxRate: await getTaxRate() };
  expect(totals(bill)).toMatchObject({ service: 2, taxIncl: 4, total: 47 });
});

test("the branch's tax rate comes before the merchant's, and an empty rate counts as 0", async () => {
  await saveMerchantSetting("Tax", "PPN", "12.5");
  await saveMerchantSetting("Tax", "PPN_57", "10");
  await saveMerchantSetting("Tax", "PPN_58", "101");
  expect(await getTaxRate()).toBe(12.5);
  await saveMerchantSetting("Branch", "Name", "Kemang", " 57 ");
  expect(await getTaxRate()).toBe(10);
  expect(await getTaxRate(undefined, "58")).toBe(12.5);
  await saveMerchantSetting("Tax", "PPN", "");
  expect(await getTaxRate(undefined, "58")).toBe(0);
});

test("the terminal's rounding step comes before the merchant's", async () => {
  await saveMerchantSetting("Rounding", "Mode", "NEAREST");
  await saveMerchantSetting("Rounding Step", "", "0");
  await saveMerchantSetting("Rounding", "step", "50");
  expect(await getRoundStep()).toBe(50);
  await setItem(ROUNDING_STEP_KEY, '{"step":null}');
  expect(await getRoundStep()).toBe(50);
  await setItem(ROUNDING_STEP_KEY, '{"step":500}');
  expect(await getRoundStep()).toBe(500);
});

test("the service charge is read from the settings and named on the bill", async () => {
  const t = (key: Parameters<typeof tOf>[0]) => tOf(key, "en");
  const setService = (name: string, value: string) => saveMerchantSetting("Service", name, value);
  await setService("Type", "fixed");
  expect(await getServiceConfig()).toEqual(SERVICE_LEGACY);
  expect(serviceLabel(t, SERVICE_LEGACY)).toBe("Service 5% (excl) (estimate)");

  await setService("Enabled", "1");
  await setService("Fixed", "2500.4");
  const fixed = await getServiceConfig();
  expect(fixed).toEqual({ enabled: true, type: "FIXED", rate: 0, fixed: 2500, fromServer: true });
  expect(serviceLabel(t, fixed)).toBe("Service (flat)");

  await setService("Type", "PERCENT");
  await setService("Rate", "7.5");
  expect(serviceLabel(t, await getServiceConfig())).toBe("Service 7.5% (excl)");
  await setService("Enabled", "0");
  expect(serviceLabel(t, await getServiceConfig())).toBe("");
  expect(platformFeeLabel(t)).toBe("Platform fee (5%)");
});

test("packaging only costs something if the food leaves the restaurant", async () => {
  await saveMerchantSetting("Packaging", "Fee", "3000", "1");
  const modes = ["TAKE AWAY", "GrabFood", "Pickup", "Dine In", "Reservasi", ""];
  expect(await Promise.all(modes.map(getPackagingFee))).toEqual([3000, 3000, 3000, 0, 0, 0]);
  await saveMerchantSetting("Packaging", "Fee", "3000", "0");
  expect(await getPackagingFee("TAKE AWAY")).toBe(0);
});

test("if the database can't be read, the defaults count", async () => {
  await exec("ALTER TABLE ms_setting RENAME TO elsewhere");
  const settings = [getTaxRate(), getRoundStep(), getPackagingFee("GOFOOD"), getServiceConfig()];
  expect(await Promise.all(settings)).toEqual([11, 100, 0, SERVICE_LEGACY]);
  await exec("ALTER TABLE elsewhere RENAME TO ms_setting");
});

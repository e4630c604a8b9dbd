/*
 * Switches the demo branch to Australia and back in one database, and compares the cached values,
 * the stored settings and the sample sale with what is expected.
 */
import { initDb, query } from "../../base/db/database";
import { isLangLocked } from "../../base/i18n/language";
import { getCachedCurrency } from "../../base/money/currency";
import { getCachedTimezone } from "../../base/time/zone";
import { switchSeedBranchForTest } from "./switchSeedBranch";

test("the demo branch can be switched to Australia and back to Indonesia", async () => {
  await initDb();
  // Joins the columns to one string per setting. `trim` drops the space that an empty second value
  // leaves, so the tax row reads "PPN 10".
  const settings = async () =>
    (
      await query<Record<string, string>>(
        "SELECT key2, value1, value2 FROM ms_setting WHERE key1 IN ('Branch', 'Tax') ORDER BY key2",
      )
    ).map(({ key2, value1, value2 }) => [key2, value1, value2].join(" ").trim());

  await switchSeedBranchForTest("AUD");
  // The second switch must change nothing: the lists below still expect one row per setting and a
  // single sale.
  await switchSeedBranchForTest("AUD");
  expect([getCachedCurrency().code, isLangLocked(), getCachedTimezone()]).toEqual([
    "AUD",
    true,
    "Australia/Perth",
  ]);
  expect(await settings()).toEqual([
    "Currency AUD en-AU",
    "Name Kopi Lembayung Perth B004",
    "PPN 10",
    "PPN_B001 11",
    "PPN_B004 10",
    "Timezone Australia/Perth",
  ]);
  // The service charge is added, 35 + 2 = 37, but the tax of 3 is contained in the total. The
  // change of 13 is what remains of 50.
  expect(
    await query(
      "SELECT salesNum, branchId, subtotal, serviceCharge, tax, grandTotal, changeAmount FROM tr_saleshead",
    ),
  ).toEqual([
    {
      salesNum: "SEED-AUD-001",
      branchId: "B004",
      subtotal: 35,
      serviceCharge: 2,
      tax: 3,
      grandTotal: 37,
      changeAmount: 13,
    },
  ]);

  await switchSeedBranchForTest("IDR");
  expect([getCachedCurrency().code, isLangLocked(), getCachedTimezone()]).toEqual([
    "IDR",
    false,
    "Asia/Jakarta",
  ]);
  // The sample sale isn't checked again. Of the tax rows only "PPN" returns to 11, since the two
  // rows with a branch id are the same for both countries.
  expect(await settings()).toEqual([
    "Currency IDR id",
    "Name Kopi Lembayung Kemang B001",
    "PPN 11",
    "PPN_B001 11",
    "PPN_B004 10",
    "Timezone Asia/Jakarta",
  ]);
});

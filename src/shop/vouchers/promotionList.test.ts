import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { checkPromotionForBill } from "./checkPromotionForBill";
import { fmtTgl, loadFromApi, loadFromSqlite, loadPromotions } from "./promotionList";

let backend: DemoBackend;
beforeEach(async () => {
  setLang("en");
  backend = await connectDevice();
  signIn(backend);
  await initDb();
  await exec("DELETE FROM ms_voucher; DELETE FROM ms_promotion");
});
afterEach(() => backend.close());

test("the list has the stored vouchers and promotions that can be used", async () => {
  await exec(`
    INSERT INTO ms_voucher
      (id, voucherCode, voucherName, amount, quota, validFrom, validTo, status) VALUES
      ('9', ' teman15', '', 15000, NULL, '', '2099-12-31 23:59:59', NULL),
      ('1', 'LOCKED', 'Set aside', 5000, 1, NULL, NULL, 'locked'),
      ('2', 'NO-QUOTA', 'x', 5000, 0, NULL, NULL, 'available'),
      ('3', 'BURNED', 'x', 5000, 1, NULL, NULL, 'Burned'),
      ('4', 'EARLY', 'x', 5000, 1, '2099-01-01 00:00:00', NULL, 'available'),
      ('5', 'WORTHLESS', 'x', 0, 1, NULL, NULL, 'available');
    INSERT INTO ms_promotion
      (id, promoCode, promoName, promoType, value, maxAmount, minSpend, validTo, flagActive) VALUES
      ('1', 'TEMAN15', 'x', 'nominal', 1000, 0, 0, NULL, 1),
      ('2', 'VUNA-1', 'Half', 'PERCENT', 150, 20000, 50000, NULL, 1),
      ('3', 'UNCAPPED', 'x', 'percent', 10, 0, 0, NULL, 1),
      ('4', 'KIRIM', 'Sent', NULL, 9000, 0, 0, NULL, 1),
      ('5', 'OVER', 'x', 'nominal', 5000, 0, 0, '2020-01-01 00:00:00', 1),
      ('6', 'OFF', 'x', 'nominal', 5000, 0, 0, NULL, 0)`);
  const common = { minBelanja: 0, sampai: "-", tag: "Voucher" };
  const half = { name: "Half", desc: "Half (150% - maks Rp 20.000)", amount: 20000 };
  const items = [
    {
      ...common,
      code: "TEMAN15",
      name: "TEMAN15",
      desc: "TEMAN15",
      amount: 15000,
      sampai: "Dec 31, 2099",
    },
    { ...common, code: "LOCKED", name: "Set aside", desc: "Set aside", amount: 5000 },
    {
      ...common,
      ...half,
      code: "VUNA-1",
      minBelanja: 50000,
      tag: "Member",
      rate: 100,
      maxAmount: 20000,
    },
    { ...common, code: "KIRIM", name: "Sent", desc: "Sent", amount: 9000 },
  ];
  expect(await loadFromSqlite()).toEqual(items);
  expect(await loadPromotions()).toEqual({ source: "sqlite", items });
  expect(backend.requests).toEqual([]);
});

const answerWithItems = (path: string, items: object[]) =>
  backend.answerNext(`GET main/${path}`, { status: 200, body: { success: true, data: { items } } });

test("a fetched voucher replaces the promotion with the same code", async () => {
  const promotion = { type: "nominal", value: 5000, minSpend: 40000, validTo: "2020-01-31" };
  answerWithItems("get-promotion", [
    { ...promotion, code: "a", name: "First" },
    { ...promotion, code: "gone" },
    { ...promotion, code: "kept" },
    { ...promotion, code: "off", flagActive: 0 },
  ]);
  answerWithItems("get-voucher", [
    { code: "VUNA", amount: 7000, quota: 0 },
    { code: "gone", amount: 7000, status: "USED" },
    { code: "kept", amount: 0 },
    { code: "A", amount: 7000 },
  ]);
  const common = { minBelanja: 40000, sampai: "Jan 31, 2020", tag: "Voucher" };
  expect(await loadFromApi()).toEqual([
    { ...common, code: "A", name: "First", desc: "First", amount: 7000 },
    { ...common, code: "KEPT", name: "KEPT", desc: "KEPT", amount: 5000 },
    {
      code: "VUNA",
      name: "VUNA",
      desc: "VUNA",
      amount: 7000,
      minBelanja: 0,
      sampai: "-",
      tag: "Member",
    },
  ]);
});

test("without an answer from the backend, no made-up promotions are listed", async () => {
  answerWithItems("get-promotion", []);
  answerWithItems("get-voucher", []);
  expect(await loadPromotions()).toEqual({ source: "api", items: [] });
  backend.answerAlways("*", { drop: "before" });
  expect(await loadPromotions()).toEqual({ source: "fallback", items: [] });
});

test("a percentage is turned into the amount that it takes off this bill", async () => {
  const items = await loadFromApi();
  const item = items?.find(({ code }) => code === "NGOPI25");
  if (!item) throw new Error("not listed");
  const extras = { kind: "Member", rate: 25, maxAmount: 20000, minSpend: 50000 };
  expect(await checkPromotionForBill(item, 60000)).toEqual({
    code: "NGOPI25",
    amount: 15000,
    ...extras,
  });
  // The backend may have raised the minimum since the list was fetched.
  expect(await checkPromotionForBill(item, 40000)).toBe(
    "Spending Rp 40.000 has not reached Rp 50.000 for NGOPI25.",
  );
  const unknown = { ...item, code: "NOBODYS" };
  expect(await checkPromotionForBill(unknown, 60000)).toBe("Code NOBODYS is invalid / unknown.");
});

test("a voucher keeps its full amount on a small bill, because the guests may order more", async () => {
  const item = (await loadFromApi())?.find(({ code }) => code === "ULTAH50");
  if (!item) throw new Error("not listed");
  expect(await checkPromotionForBill(item, 16_000)).toMatchObject({
    code: "ULTAH50",
    amount: 50_000,
  });
  // On a larger bill, the backend sends the full amount, which may be lower than before.
  expect(await checkPromotionForBill({ ...item, amount: 70_000 }, 101_000)).toMatchObject({
    amount: 50_000,
  });
});

test.each([
  ["id", "2026-10-17 23:59:59", "17 Okt 2026"],
  ["en", " 2026-10-17", "Oct 17, 2026"],
  ["en", "someday soon", "someday so"],
  ["en", "", ""],
] as const)("in the language %s, the day of %j is shown as %j", (lang, text, day) => {
  setLang(lang);
  expect(fmtTgl(text)).toBe(day);
});

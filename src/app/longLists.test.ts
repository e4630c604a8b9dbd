/**
 * Screens show all pages of the backend's lists. If a page can't be fetched, nothing that was
 * stored disappears.
 */

import type { DemoBackend } from "../../demo/backend";
import { connectDevice, signIn } from "../../tests/unit/device";
import { exec, initDb } from "../base/db/database";
import { setLang } from "../base/i18n/language";
import { removeItem, setJSON } from "../base/store";
import { loadPettyCashAccounts } from "../shop/expenses/accounts";
import { createServerHistoryLoader } from "../shop/members/memberHistory";
import { loadServerMembers } from "../shop/members/memberList";
import type { OnlineOrderRow } from "../shop/onlineOrders/onlineOrder";
import { pullOnlineSales } from "../shop/onlineOrders/pullOrders";
import { loadFromApi } from "../shop/vouchers/promotionList";
import { fetchVouchers, loadVouchersFromSqlite } from "../shop/vouchers/voucherList";

const ACCOUNTS_KEY = "tamboru.expense.coa";

let backend: DemoBackend;
beforeEach(async () => {
  setLang("en");
  backend = await connectDevice();
  signIn(backend);
  await initDb();
  await removeItem(ACCOUNTS_KEY);
  await exec("DELETE FROM ms_voucher; DELETE FROM tr_saleshead; DELETE FROM ms_coa");
});
afterEach(() => backend.close());

const page = (item: object) => ({
  body: { data: { totalRecords: 2, pageCount: 2, items: [item] } },
});

type Case = [route: string, first: object, second: object, read: () => Promise<unknown[]>];

test.each<Case>([
  [
    "main/get-voucher",
    { voucherId: "1", code: "A1" },
    { voucherId: "2", code: "A2" },
    async () => {
      const vouchers = (await fetchVouchers("en", await loadVouchersFromSqlite("en"))) ?? [];
      return vouchers.map(({ kode }) => kode);
    },
  ],
  [
    "main/get-promotion",
    { promoId: "1", code: "A1", value: 5000 },
    { promoId: "2", code: "A2", value: 5000 },
    async () =>
      ((await loadFromApi()) ?? []).map(({ code }) => code).filter((code) => /^A/.test(code)),
  ],
  [
    "main/get-member",
    { memberId: "1", name: "A1" },
    { memberId: "2", name: "A2", tier: "SILVER" },
    async () => (await loadServerMembers()).map(({ nama }) => nama),
  ],
  [
    "v1/pull/expense-chart-of-accounts",
    { coaId: "1", coaName: "A1" },
    { coaId: "2", coaName: "A2" },
    () => loadPettyCashAccounts(),
  ],
  [
    "main/get-sales",
    { salesNum: "A1", grandTotal: 5, memberId: "MC7" },
    { salesNum: "A2", grandTotal: 5, memberId: "MC7" },
    async () => (await createServerHistoryLoader()("MC7", "Dewi")).map(({ id }) => id).sort(),
  ],
])("all pages of %s are shown", async (route, first, second, read) => {
  const scriptAnswers = (...answers: Parameters<DemoBackend["answerNext"]>[1][]) => {
    for (const answer of answers) backend.answerNext(`GET ${route}`, answer);
  };
  scriptAnswers(page(first), page(second));
  expect(await read()).toEqual(["A1", "A2"]);

  if (route === "main/get-promotion" || route === "main/get-member") return;
  await exec(`INSERT INTO ms_voucher (id, voucherCode, amount, quota) VALUES ('2', 'A2', 1, 1);
    INSERT INTO tr_saleshead (salesNum, memberId, grandTotal) VALUES ('A2', 'MC7', 5)`);
  await setJSON(ACCOUNTS_KEY, ["A2"]);
  scriptAnswers(page(first), { drop: "before" });
  expect(await read()).toEqual(["A1", "A2"]);
});

test("a member's purchases of one day stay separate although the backend sends no sale numbers", async () => {
  const buy = (grandTotal: number) => ({
    salesDate: "2026-12-25",
    customerName: "Dewi",
    grandTotal,
  });
  const items = [buy(5), buy(7)];
  backend.answerNext("GET main/get-sales", { body: { data: { items } } });
  expect(await createServerHistoryLoader()("MC7", "Dewi")).toHaveLength(2);
});

test("a guest's new order is found on whatever page of the sales it is", async () => {
  const route = "GET main/get-sales";
  const sales = ["OLD-1", "NEW-1", "NEW-2"].map((salesNum) => page({ salesNum }));
  for (const answer of sales) backend.answerNext(route, answer);
  const codes = (orders: readonly OnlineOrderRow[] | null) => orders?.map(({ code }) => code);
  expect(codes(await pullOnlineSales())).toEqual(["OLD-1", "NEW-1", "NEW-2"]);
  const salesRequests = backend.requests.filter(({ path }) => path === "main/get-sales");
  expect(salesRequests.map(({ query }) => Boolean(query.since))).toEqual([false, true, true]);

  for (const answer of [...sales.slice(0, 2), { drop: "before" } as const])
    backend.answerNext(route, answer);
  const parts: (string[] | undefined)[] = [];
  expect(await pullOnlineSales((part) => parts.push(codes(part)))).toBeNull();
  expect(parts).toEqual([["OLD-1", "NEW-1"]]);
});

test("today's order isn't confused with yesterday's of the same number", async () => {
  const items = ["25", "24"].map((day) => ({ salesNum: "A-12", salesDate: `2026-12-${day}` }));
  const body = { data: { totalRecords: 300, items } };
  backend.answerNext("GET main/get-sales", { body });
  backend.answerNext("GET main/get-sales", { body: { data: { items } } });
  const days = (await pullOnlineSales())?.map(({ orderedAt }) => orderedAt);
  expect(days).toEqual(["2026-12-25", "2026-12-24"]);
});

test("at most eleven pages are fetched from a backend that ignores the filter and returns all sales", async () => {
  for (let page = 0; page <= 10; page++) {
    const items = [{ salesNum: `NEW-${page}` }];
    const body = { data: { totalRecords: 20_000, pageCount: 100, items } };
    backend.answerNext("GET main/get-sales", { body });
  }
  expect(await pullOnlineSales()).toHaveLength(11);
  expect(backend.requests.filter(({ path }) => path === "main/get-sales")).toHaveLength(11);
});

/*
 * Tests how a device pulls the merchant's menu, members and other master data from a demo backend.
 * Each test gets a backend of its own, signed in and with its database set up, so it can change
 * the merchant's data directly. The tests then pull with `pullMaster` and check the row counts and
 * the local tables, or fetch a backend address themselves to see its raw answer.
 */
import { initDb, query } from "../src/base/db/database";
import { pullMaster } from "../src/sync/pull/pullMaster";
import { connectDevice, signIn } from "../tests/unit/device";
import type { DemoBackend } from "./backend";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  await initDb();
});
afterEach(() => backend.close());

test("the first pull gets all rows, the next one only changed rows", async () => {
  const { customers, catalogue } = backend.merchant;
  const { per } = await pullMaster();
  const isOfBranch = ({ branchId }: { branchId: string }) => branchId === "B001";
  // Only loyalty members of the device's own branch are expected in the pull, not every customer.
  const members = customers.filter((each) => isOfBranch(each) && each.loyaltyMember).length;
  // A page holds 200 rows at most, so the count below is reached only if the pull also reads the
  // second page.
  expect(members).toBeGreaterThan(200);
  expect(per).toMatchObject({
    menu: catalogue.items.filter(isOfBranch).length,
    member: members,
    sales: 200,
  });
  expect(Object.entries(per).filter(([, count]) => count === 0)).toEqual([]);

  // Changes one member and one voucher in the backend, but no table. So the next pull must count
  // 1, 1 and 0.
  const dewi = customers.find(({ id }) => id === 101);
  if (dewi) dewi.depositBalance = 90000;
  const voucher = backend.merchant.floor.vouchers.find(({ code }) => code === "LEMBAYUNG");
  if (voucher) voucher.quota = 0;
  expect((await pullMaster(["member", "voucher", "table"])).per).toEqual({
    member: 1,
    voucher: 1,
    table: 0,
  });
  // The backend's time has whole seconds, so a row that has just changed may be pulled once more.
  let again = 1;
  // Pulls until no member comes again. If the backend kept sending the row, this loop wouldn't end
  // and the test would time out.
  while (again > 0) again = (await pullMaster(["member"])).per.member ?? 0;
  expect(await query("SELECT depositBalance FROM ms_member WHERE id = 'MC101'")).toEqual([
    { depositBalance: 90000 },
  ]);
});

test("a long list has pages of 200 rows, whatever limit was sent", async () => {
  const fetchPage = async (page: number) => {
    const url = `${backend.url}/main/get-member?branchId=B001&limit=400&page=${page}`;
    return (await (await fetch(url)).json()).data;
  };
  // Page 3 is past the end: it must be an empty list, not an error or a repeat of page 2.
  const pages = [await fetchPage(1), await fetchPage(2), await fetchPage(3)];
  const { totalRecords } = pages[0];
  expect(pages).toMatchObject([1, 2, 3].map((page) => ({ page, pageCount: 2, totalRecords })));
  expect(pages.map(({ items }) => items.length)).toEqual([200, totalRecords - 200, 0]);
  // If a member were on two pages, the set would be smaller than `totalRecords`.
  const members = pages.flatMap(({ items }) => items).map(({ memberId }) => memberId);
  expect(new Set(members).size).toBe(totalRecords);
});

test("the pulled menu has sold-out dishes, dishes without a stock count, and pictures", async () => {
  await pullMaster(["menu"]);
  const items = await query<{ menuName: string; qty: number | null; flagSoldOut: number }>(
    `SELECT menuName, qty, flagSoldOut FROM ms_menu JOIN ms_branchmenu ON menuId = id
     WHERE menuName IN ('Es Kopi Susu', 'Americano', 'Cold Brew Jeruk') ORDER BY id`,
  );
  // A stock of null means uncounted, so the dish isn't sold out. Only a counted stock of 0 is.
  expect(items).toEqual([
    { menuName: "Es Kopi Susu", qty: 60, flagSoldOut: 0 },
    { menuName: "Americano", qty: null, flagSoldOut: 0 },
    { menuName: "Cold Brew Jeruk", qty: 0, flagSoldOut: 1 },
  ]);
  const [item] = await query<{ imageUrl: string }>("SELECT imageUrl FROM ms_menu WHERE id = '12'");
  const picture = await fetch(item?.imageUrl ?? "");
  expect(picture.headers.get("content-type")).toBe("image/svg+xml");
  expect(await picture.text()).toMatch(/^<svg .*<\/svg>$/);
});

import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { keepOnlyItems, listOutbox } from "../../backend/outbox/outbox";
import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { pullMaster } from "../../sync/pull/pullMaster";
import { pushAll } from "../../sync/push/push";
import { createServerHistoryLoader, loadMemberHistoryFromSqlite } from "./memberHistory";
import { loadMembersFromSqlite, loadServerMembers, type MemberEntry } from "./memberList";
import { saveMember } from "./registration";
import { mergeServerCustomers } from "./searchMembers";
import { persistDeposit } from "./topUp";

let backend: DemoBackend;
beforeEach(async () => {
  setLang("en");
  backend = await connectDevice();
  signIn(backend);
  keepOnlyItems([]);
  await initDb();
  await exec(`
    DELETE FROM ms_member; DELETE FROM tr_memberdeposit; DELETE FROM tr_kvoprocessqueue;
    DELETE FROM tr_shiftlog; DELETE FROM tr_saleshead;
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn) VALUES ('s', 'B001', 'open', '2026')`);
});
afterEach(() => backend.close());

const register = async () => (await saveMember(" Ani ", "0811 222 333", "")) as MemberEntry;

test("a new member has one row on the till and one in the backend, and gets the backend's balance", async () => {
  const { id } = await register();
  expect(id).toMatch(/^M\d{6}$/);
  await pushAll();
  const [customer, ...others] = backend.merchant.customers.filter(({ name }) => name === "Ani");
  expect([customer?.tillKey, others]).toEqual([id, []]);
  if (customer) customer.depositBalance = 200_000;

  const customerIds = new Map<string, number>();
  expect(await mergeServerCustomers("ani", customerIds)).toContainEqual(
    expect.objectContaining({ id, nama: "Ani" }),
  );
  expect(customerIds.get(id)).toBe(customer?.id);
  await pullMaster(["member"]);
  const anis = (await loadMembersFromSqlite()).filter(({ nama }) => nama === "Ani");
  expect(anis).toMatchObject([{ id, saldo: 200_000 }]);
});

test("a registration that isn't possible returns the reason, and stores nothing", async () => {
  expect(await saveMember("Ani", "0811", "ani@x.i")).toBe("Invalid email address.");
  expect(await saveMember("Ani", " ", "")).toBeNull();
  await exec("UPDATE tr_shiftlog SET status = 'closed', clockOut = '2026'");
  expect(await saveMember("Ani", "0811", "")).toBe("Shift Closed - Open Shift");
  expect([await loadMembersFromSqlite(), listOutbox()]).toEqual([[], []]);
});

test("a new member never gets an id that is in use", async () => {
  const clock = jest.spyOn(Date, "now").mockReturnValue(1_800_000_999_999);
  try {
    expect([(await register()).id, (await register()).id]).toEqual(["M999999", "M000000"]);
  } finally {
    clock.mockRestore();
  }
});

test("customers that were found are stored, and the next pull sets their balance", async () => {
  await mergeServerCustomers("dewi", new Map());
  expect(await loadMembersFromSqlite()).toMatchObject([{ id: "MC101", saldo: 0, poin: 340 }]);
  await pullMaster(["member"]);
  const dewi = (await loadMembersFromSqlite()).find(({ id }) => id === "MC101");
  expect(dewi).toMatchObject({ saldo: 150_000, email: "dewi.anggraini@example.com" });
});

test("a phone number finds only its own customer, however the merchant has written it", async () => {
  const [dewi] = backend.merchant.customers;
  if (dewi) dewi.phone = "0812-0000-0101";
  expect(await mergeServerCustomers("+62 812 0000 0101", new Map())).toMatchObject([
    { id: "MC101" },
  ]);
  expect(await mergeServerCustomers("081299990101", new Map())).toEqual([]);
  expect(await loadMembersFromSqlite()).toHaveLength(1);
});

test("tiers come from the backend's list, and stay if the list can't be fetched", async () => {
  const members = await loadServerMembers();
  await mergeServerCustomers("dewi", new Map());
  expect(await loadMembersFromSqlite()).toMatchObject([{ id: "MC101", tipe: "Silver" }]);
  expect(members.find(({ id }) => id === "MC101")).toMatchObject({ tipe: "Silver", poin: 340 });
  backend.answerNext("GET main/get-member", {
    status: 200,
    body: { data: { items: [{ name: "" }, { name: "A", tier: "GOLD" }, { memberName: "B" }] } },
  });
  expect(await loadServerMembers()).toMatchObject([
    { id: "M002", nama: "A", tipe: "Gold" },
    { id: "M003", nama: "B", tipe: "Regular" },
  ]);
});

test("the history lists top-ups, deposit payments and sales, and the backend's sales separately", async () => {
  await exec(`
    INSERT INTO ms_member (id, memberName, depositBalance) VALUES ('MC101', 'Dewi', 0);
    INSERT INTO tr_memberdeposit (id, memberId, trxType, amount, trxDate) VALUES
      ('w', 'MC101', 'withdraw', 20000, '2026-12-01T01:00:00Z'), ('0', 'MC101', 'topup', 0, '2026');
    INSERT INTO tr_saleshead (salesNum, memberId, salesDate, grandTotal, paymentMethod) VALUES
      ('N1', 'MC101', '2026-12-02 10:00:00', 35000, 'Tunai'), ('N2', 'MC101', '2026', 0, ''),
      ('N3', 'MC101', '2026-12-01 08:00:00', 20000, 'Deposit');
    INSERT INTO tr_salespayment (id, salesNum, paymentMethod, amount)
      VALUES ('d3', 'N3', 'Deposit', 20000)`);
  await persistDeposit({ memberId: "MC101", amount: 50_000, method: "Tunai" });
  const lines = await loadMemberHistoryFromSqlite("MC101", "en");
  expect(lines.map(({ keterangan, nominal }) => [keterangan, nominal])).toEqual([
    ["Top up deposit", 50_000],
    ["Pay (Deposit)", -20_000],
    ["Pay N1 (Tunai)", -35_000],
  ]);
  expect(lines[1]?.tanggal).toBe("2026-12-01");

  const items = [
    { salesNum: "S1", salesDate: "2026-12-03 09:00:00", grandTotal: 1000, customerName: "Dewi" },
    { salesNum: "S2", salesDate: "2026-12-03 09:00:00", grandTotal: 2000, customerName: "Ani" },
  ];
  backend.answerNext("GET main/get-sales", { status: 200, body: { data: { items } } });
  const load = createServerHistoryLoader();
  expect(await load("MC101", "Dewi")).toMatchObject([{ id: "S1", nominal: -1000 }]);
  expect(await load("MC5", "Ani")).toMatchObject([{ id: "S2", nominal: -2000 }]);
});

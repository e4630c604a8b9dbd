import { connectDevice } from "../../../tests/unit/device";
import { ApiPath } from "../../backend/api/apiPath";
import { exec, initDb, run } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { getItem, removeItem, setJSON } from "../../base/store";
import { setTerminal } from "../../session/binding";
import { clearSession, saveSession } from "../../session/session";
import {
  DEFAULT_EXPENSE_ACCOUNTS,
  DEFAULT_PETTY_CASH_ACCOUNTS,
  loadExpenseAccounts,
  loadPettyCashAccounts,
} from "./accounts";
import {
  APPROVAL_KEY,
  getApprovalDetail,
  getApprovals,
  markApproved,
  subscribeApprovals,
  unapprove,
} from "./approvals";
import { loadExpenses, loadPettyCashEntries, pettyCashBalance } from "./expenseEntries";

beforeAll(async () => {
  setLang("en");
  await initDb();
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
});
beforeEach(() => exec("DELETE FROM tr_branchexpense; DELETE FROM ms_coa; DELETE FROM ms_setting"));

test("expenses and petty cash have separate lists of the branch's entries, newest first", async () => {
  await exec(`INSERT INTO tr_branchexpense
      (id, branchId, coaName, amount, note, userId, expenseDate, createdAt) VALUES
    ('EX-1', 'B001', 'Gas', -45000, 'LPG | 3 kg', '2', '2026-12-21T18:30:00Z', '1'),
    ('EX-2', NULL, NULL, NULL, NULL, NULL, 'kemarin', '2'),
    ('EX-3', 'B002', 'Gas', -1, 'elsewhere', '2', '2026-12-22T05:00:00Z', '3'),
    ('PC-1', '', 'Gas', -45000, 'LPG | 3 kg', '2', '2026-12-22T05:00:00Z', '1'),
    ('PC-2', 'B001', 'Gas', 0, 'nothing', NULL, NULL, NULL),
    ('PC-3', 'B001', 'Gas', 10000, 'float', '2', '2026-12-22T05:00:00Z', '3'),
    ('XX-1', 'B001', 'Gas', 10000, 'neither', '2', '2026-12-22T05:00:00Z', '3')`);
  await setJSON("tamboru.petty.approved", { "EX-1": true });

  expect(await loadExpenses()).toMatchObject([
    { id: "EX-2", nama: "-", tanggal: "kemarin", coa: "Operasional", jumlah: 0, disetujui: false },
    { id: "EX-1", nama: "LPG", tanggal: "22 Dec 2026", jumlah: 45000, disetujui: true },
  ]);
  const petty = await loadPettyCashEntries();
  expect(petty).toMatchObject([
    { id: "PC-3", arus: "Masuk", jumlah: 10000, kasir: "2" },
    {
      id: "PC-1",
      arus: "Keluar",
      keterangan: "LPG | 3 kg",
      tanggal: "22 Des 2026 12:00",
    },
    { id: "PC-2", arus: "Masuk", jumlah: 0, kasir: "-" },
  ]);
  expect(pettyCashBalance(petty)).toBe(-35000);
});

test("the merchant's accounts replace the app's own", async () => {
  await exec(`INSERT INTO ms_coa (id, coaName, coaType, flagActive) VALUES
    ('a', 'Gaji', 'expense', 1), ('b', ' Sewa ', NULL, 1), ('c', 'Tambah Kas', 'in', 1)`);
  expect(await loadExpenseAccounts()).toEqual(["Gaji", "Sewa"]);
  await exec(`INSERT INTO ms_coa (id, coaName, coaType, flagActive, syncDate) VALUES
    ('d', 'Transport', 'out', 1, 'x'), ('e', 'Modal', 'in', 1, 'x'), ('f', 'Es', 'out', 0, 'x')`);
  expect(await loadExpenseAccounts()).toEqual(["Transport"]);
});

test.each<[string, string[], string[]]>([
  ['[" Gas ","Gas","Gas"]', ["Gas"], [" Gas ", "Gas", "Gas"]],
  ['["Gas",7]', ["Gas"], DEFAULT_PETTY_CASH_ACCOUNTS],
  ["[]", DEFAULT_EXPENSE_ACCOUNTS, DEFAULT_PETTY_CASH_ACCOUNTS],
  ["{", DEFAULT_EXPENSE_ACCOUNTS, DEFAULT_PETTY_CASH_ACCOUNTS],
])("reads the merchant's account setting %s", async (setting, expenses, petty) => {
  await run("INSERT INTO ms_setting (key1, key2, value1) VALUES ('expense', 'coa_list', ?)", [
    setting,
  ]);
  expect(await loadExpenseAccounts()).toEqual(expenses);
  expect(await loadPettyCashAccounts()).toEqual(petty);
});

test("the last known accounts are shown first, and are kept if the backend gives no answer", async () => {
  const backend = await connectDevice();
  const items = [{ coaName: "Es batu" }, { coaName: "Parkir" }];
  backend.answerNext(`GET ${ApiPath.pullExpenseCoa}`, { body: { data: { items } } });
  const shown: string[][] = [];
  const load = () => loadPettyCashAccounts((accounts) => shown.push(accounts));
  expect(await load()).toEqual(["Es batu", "Parkir"]);
  backend.answerAlways("*", { drop: "before" });
  expect(await load()).toEqual(["Es batu", "Parkir"]);
  // At first no accounts were known, so the app's own ones were shown.
  expect(shown).toEqual([DEFAULT_PETTY_CASH_ACCOUNTS, ["Es batu", "Parkir"]]);
  // A form that is opened for the first time shows the accounts that were pulled.
  await removeItem("tamboru.expense.coa");
  const own = "INSERT INTO ms_coa (id, coaName, flagActive, syncDate) VALUES";
  await exec(`${own} ('a', 'Gaji', 1, NULL)`);
  expect(await load()).toEqual(DEFAULT_PETTY_CASH_ACCOUNTS);
  await exec(`${own} ('b', 'Transport', 1, 'x')`);
  expect(await load()).toEqual(["Transport"]);
  await backend.close();
});

test("an approval is stored with its approver, and can be withdrawn", async () => {
  saveSession({ userId: "2", username: "bima" });
  const approvedIds: string[] = [];
  subscribeApprovals(() => {
    throw new Error("a screen that has gone");
  });
  subscribeApprovals((id) => approvedIds.push(id));
  await markApproved(" EX-9 ", "1");
  expect(approvedIds).toEqual(["EX-9"]);
  expect(await getApprovalDetail("EX-9")).toEqual({ by: "1", at: expect.any(String) });
  await unapprove("EX-9");
  expect(await getApprovals()).not.toHaveProperty("EX-9");
  expect(await getApprovalDetail("EX-9")).toBeNull();
});

test("nothing can be approved while nobody is signed in", async () => {
  const before = await getItem(APPROVAL_KEY);
  saveSession({ userId: "", username: "bima" });
  await expect(markApproved("EX-1", "1")).rejects.toThrow("sesi login");
  clearSession();
  await expect(unapprove("EX-1")).rejects.toThrow("sesi login");
  expect(await getItem(APPROVAL_KEY)).toBe(before);
});

import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";
import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { expectedCash } from "../../../demo/cashRegister";
import { connectTill } from "../../../tests/unit/device";
import { countDirtyRows, countPhysicalQueue } from "../../backend/outbox/changedRows";
import {
  keepOnlyItems,
  listOutbox,
  pendingCount,
  queueStoredEntries,
} from "../../backend/outbox/outbox";
import { exec, initDb, query, queryFirst } from "../../base/db/database";
import { setJSON } from "../../base/store";
import { clearPendingRevoke } from "../../session/pendingRevoke";
import { loadExpenseAccounts } from "../../shop/expenses/accounts";
import { getApprovals, markApproved } from "../../shop/expenses/approvals";
import { retryPendingExpensePhotos } from "../../shop/expenses/retryPendingPhotos";
import { type NewExpenseEntry, saveExpenseEntry } from "../../shop/expenses/saveExpenseEntry";
import { listPhotoPending } from "../../shop/photos/pendingPhotos";
import { flushPendingCashCloses } from "../../shop/shifts/flushCashCloses";
import { recordPendingCashClose } from "../../shop/shifts/pendingCashCloses";
import { pullMaster } from "../pull/pullMaster";
import { seedIfEmpty } from "../seed/seedIfEmpty";
import { pushAll } from "./push";

const EXPENSES = "POST api/v1/terminals/{id}/expenses";
const INSERT_SHIFT = "INSERT INTO tr_shiftlog (id, branchId, clockIn, status, cashSessionId)";

let backend: DemoBackend;
let folder: string;
beforeEach(async () => {
  backend = await connectTill();
  // The test before may have left a sign-out of the same terminal.
  clearPendingRevoke();
  folder = await mkdtemp(join(tmpdir(), "expenses-"));
  await initDb();
  keepOnlyItems([]);
  await exec(`DELETE FROM tr_branchexpense; DELETE FROM tr_branchexpensedocument;
    DELETE FROM tr_kvoprocessqueue; DELETE FROM tr_shiftlog`);
  await setJSON("tamboru.expense.photoPending.index", []);
});
afterEach(async () => {
  await backend.close();
  await rm(folder, { recursive: true });
});

const GAS: NewExpenseEntry = {
  kind: "EXPENSE",
  amount: -45000,
  account: "Operasional",
  note: "Gas",
  photo: "",
};

async function createEntryWithPhoto(): Promise<NewExpenseEntry> {
  const path = join(folder, "slip.jpg");
  await writeFile(path, "slip");
  return { ...GAS, photo: pathToFileURL(path).href };
}

test("a push doesn't send an entry that is just being sent directly", async () => {
  const answer = backend.holdNext(EXPENSES);
  const { told } = await saveExpenseEntry(GAS);
  await answer.arrived;
  await pushAll();
  answer.send();
  await told;
  await pushAll();
  const paths = backend.requests.map(({ path }) => path);
  expect(paths.filter((path) => path.includes("expenses"))).toEqual([
    "api/v1/terminals/11/expenses",
  ]);
});

const listBookedExpenses = () => backend.merchant.floor.expenses;
const countUnsyncedRows = () => countDirtyRows((table) => table.startsWith("tr_branchexpense"));

test.each<[string, ScriptedAnswer | null]>([
  ["online", null],
  ["when the answer gets lost", { drop: "after" }],
  ["when nothing arrives", { drop: "before" }],
])("an approved expense is booked only once: %s", async (_what, answer) => {
  if (answer) backend.answerNext(EXPENSES, answer);
  const { id, told } = await saveExpenseEntry(GAS);
  expect(await countPhysicalQueue()).toBe(1);
  await told;
  expect(await countPhysicalQueue()).toBe(answer ? 1 : 0);
  expect(await countUnsyncedRows()).toBe(answer ? 1 : 0);
  await markApproved(id, "1");
  await pushAll();
  await pushAll();

  expect(listBookedExpenses()).toMatchObject([
    { clientExpenseId: id.slice(3), amount: -45000, note: "Gas" },
  ]);
  expect(backend.merchant.floor.approvals.get(id.slice(3))?.approvedBy).toBe("1");
  expect([await countPhysicalQueue(), pendingCount(), await countUnsyncedRows()]).toEqual([
    0, 0, 0,
  ]);
});

test("a photo is sent after its expense, even if the app ended in between", async () => {
  const entry = await createEntryWithPhoto();
  const endOutage = backend.answerAlways("*", { drop: "before" });
  const { id, photo, told } = await saveExpenseEntry(entry);
  expect(await told).toEqual({ photo, isPhotoWaiting: true });
  // The system may delete the picked file at any time.
  await rm(join(folder, "slip.jpg"));
  const row = await queryFirst(`SELECT photoPath, docPath FROM tr_branchexpense AS entry
    JOIN tr_branchexpensedocument ON expenseId = entry.id`);
  expect(row).toEqual({ photoPath: photo, docPath: photo });
  endOutage();

  await pushAll();
  expect(listBookedExpenses()).toMatchObject([{ account: "Operasional", photoUrl: "" }]);
  expect(await countUnsyncedRows()).toBe(1);
  expect(await retryPendingExpensePhotos()).toBe(1);
  expect(listBookedExpenses()).toMatchObject([
    { clientExpenseId: id.slice(3), photoUrl: expect.stringMatching(/slip\.jpg$/) },
  ]);
  expect([await countPhysicalQueue(), pendingCount(), await countUnsyncedRows()]).toEqual([
    0, 0, 0,
  ]);
});

test("a photo that was lost when the browser page was closed holds up nothing", async () => {
  const endOutage = backend.answerAlways("*", { drop: "before" });
  const { photo, told } = await saveExpenseEntry(await createEntryWithPhoto());
  await told;
  endOutage();
  await rm(fileURLToPath(photo));
  await pushAll();
  expect(await retryPendingExpensePhotos()).toBe(0);
  expect([await listPhotoPending(), await countUnsyncedRows()]).toEqual([[], 0]);
  expect(await queryFirst("SELECT photoPath FROM tr_branchexpense")).toEqual({ photoPath: null });
});

test("an expense that can't be stored is neither sent nor queued", async () => {
  await exec("ALTER TABLE tr_branchexpensedocument RENAME TO elsewhere");
  const saving = saveExpenseEntry(await createEntryWithPhoto());
  await expect(saving).rejects.toThrow();
  await exec("ALTER TABLE elsewhere RENAME TO tr_branchexpensedocument");
  expect(await query("SELECT id FROM tr_branchexpense")).toEqual([]);
  expect([await countPhysicalQueue(), listOutbox(), await listPhotoPending()]).toEqual([0, [], []]);
  expect(backend.requests).toEqual([]);
});

const PETTY: NewExpenseEntry = { ...GAS, kind: "PETTY_CASH", note: "Gas | LPG" };

const listCashMovements = () =>
  backend.merchant.cashRegister.sessions.flatMap((session) => session.movements);

async function openDrawer(): Promise<void> {
  const session = { id: 12, branchId: "B001", terminalId: "11", status: "OPEN" as const };
  const openedAt = new Date(Date.now() - 1000).toISOString();
  backend.merchant.cashRegister.sessions.push({
    ...session,
    openedBy: "",
    openingCash: 300_000,
    openedAt,
    movements: [],
    notes: [],
  });
  await exec(`${INSERT_SHIFT} VALUES ('shift', 'B001', '2026-12-23T01:00:00Z', 'open', '12')`);
}

test.each([true, false])(
  "petty cash is taken from the drawer only once (online: %s)",
  async (online) => {
    await openDrawer();
    const endOutage = online ? () => {} : backend.answerAlways("*", { drop: "before" });
    await (await saveExpenseEntry(PETTY)).told;
    if (!online) {
      expect(await countPhysicalQueue()).toBe(1);
      expect(listOutbox()).toMatchObject([{ payload: { op: "be-cash-move" } }]);
      // The app may end before it has stored the queue.
      keepOnlyItems([]);
      await queueStoredEntries();
    }
    endOutage();
    while (listOutbox().some(({ status }) => status !== "terkirim")) await pushAll();
    keepOnlyItems([]);
    await queueStoredEntries();
    expect(listOutbox()).toEqual([]);
    expect(listCashMovements()).toMatchObject([
      { type: "PAID_OUT", amount: 45000, reason: "Gas | LPG" },
    ]);
    expect(listBookedExpenses()).toMatchObject([
      { kind: "PETTY_CASH", amount: -45000, note: "Gas | LPG" },
    ]);
  },
);

test("a drawer's count is sent only after the expenses that were paid from it", async () => {
  await openDrawer();
  await (await saveExpenseEntry(PETTY)).told;
  const endOutage = backend.answerAlways("*", { drop: "before" });
  await (await saveExpenseEntry({ ...GAS, amount: -25000 })).told;
  endOutage();
  const at = new Date(Date.now() + 1).toISOString();
  await recordPendingCashClose({ sessionId: "12", actualCash: 230_000, note: null, at });
  expect(await flushPendingCashCloses()).toMatchObject({ attempted: 0, remaining: 1 });
  await pushAll();
  expect(await flushPendingCashCloses()).toMatchObject({ flushed: 1, remaining: 0 });
  const [drawer] = backend.merchant.cashRegister.sessions;
  expect(drawer?.status).toBe("CLOSED");
  expect(drawer && expectedCash(drawer, backend.merchant)).toBe(230_000);
});

test("without an open shift, petty cash isn't taken from a drawer", async () => {
  await (await saveExpenseEntry(PETTY)).told;
  await pushAll();
  expect(listBookedExpenses()).toHaveLength(1);
  expect(listOutbox()).toEqual([]);
});

test("the merchant's expense accounts replace the built-in ones after a pull", async () => {
  await seedIfEmpty();
  expect(await loadExpenseAccounts()).toContain("Gaji");
  await pullMaster(["expensecoa"]);
  expect(await loadExpenseAccounts()).toEqual([
    "Bahan Baku",
    "Operasional",
    "Listrik & Air",
    "Kebersihan",
    "Perbaikan",
    "Transport",
    "Lainnya",
  ]);
});

test("approvals that are made at the same moment are all stored", async () => {
  await Promise.all([markApproved("EX-1", "1"), markApproved(" EX-2 ", "1")]);
  expect(await getApprovals()).toMatchObject({ "EX-1": true, "EX-2": true });
});

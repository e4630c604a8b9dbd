import { existsSync } from "node:fs";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";
import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { connectTill } from "../../../tests/unit/device";
import { waitUntil } from "../../../tests/unit/stoppedTime";
import { exec, initDb, queryFirst, run } from "../../base/db/database";
import { getJSON, setJSON } from "../../base/store";
import { unitStore } from "../../platform/keyValue.unit";
import { pictures } from "../../platform/pictures";
import { unitPictures } from "../../platform/pictures.unit";
import { setServerEnv } from "../../session/server";
import { postExpenseToTerminal } from "../expenses/postExpense";
import { retryPendingExpensePhotos } from "../expenses/retryPendingPhotos";
import { saveExpenseEntry } from "../expenses/saveExpenseEntry";
import { clearPhotoPending, listPhotoPending, markPhotoPending } from "./pendingPhotos";
import { deleteLeftoverPhotos, holdPhoto } from "./photoFiles";
import { preparePhoto } from "./preparePhoto";
import { uploadExpensePhotoFirst } from "./uploadPhoto";

const UPLOADS = "POST api/v1/terminals/{id}/uploads";
const EXPENSES = "POST api/v1/terminals/{id}/expenses";
const INDEX = "tamboru.expense.photoPending.index";

let backend: DemoBackend;
let folder: string;
beforeEach(async () => {
  backend = await connectTill();
  folder = await mkdtemp(join(tmpdir(), "photos-"));
  unitPictures.cache = pathToFileURL(folder).href;
  await initDb();
  await exec("DELETE FROM tr_branchexpense; DELETE FROM tr_branchexpensedocument");
  await setJSON(INDEX, []);
});
afterEach(async () => {
  await backend.close();
  unitPictures.cache = "";
  await rm(folder, { recursive: true });
});

async function createPhoto(name: string): Promise<string> {
  const path = join(folder, name);
  await writeFile(path, name);
  return pathToFileURL(path).href;
}

const isThere = (uri: string) => existsSync(fileURLToPath(uri));

/** Stores an expense whose photo couldn't be sent with it. */
async function addExpense(id: string, amount = -45000): Promise<void> {
  const uri = await createPhoto(`${id}.jpg`);
  await run(
    `INSERT INTO tr_branchexpense (id, amount, note, expenseDate, photoPath)
     VALUES (?, ?, 'Gas', '2026-12-23T05:00:00.000Z', ?)`,
    [id, amount, uri],
  );
  await run(
    `INSERT INTO tr_branchexpensedocument (id, expenseId, docPath, docType)
     VALUES (?, ?, ?, 'photo'), (?, ?, 'file:///other', 'invoice')`,
    [`${id}-1`, id, uri, `${id}-2`, id],
  );
  await markPhotoPending(id, uri);
}

const listQueuedIds = async () => (await listPhotoPending(50)).map(({ rowId }) => rowId);
const listSentBodies = (route: string) =>
  backend.requests.filter(({ path }) => path.endsWith(route)).map(({ body }) => body);

const LONGEST_URL = `https://${"a".repeat(2040)}`;

test.each<[string, ScriptedAnswer, string]>([
  ["the longest address", { body: { data: { url: LONGEST_URL } } }, LONGEST_URL],
  ["an address that is too long", { body: { data: { url: `${LONGEST_URL}a` } } }, ""],
  ["an address without HTTPS", { body: { data: { url: "http://f.test/1.jpg" } } }, ""],
  [
    "an address on this device",
    { body: { data: { url: "http://localhost/1.jpg" } } },
    "http://localhost/1.jpg",
  ],
  ["a refusal", { status: 413, body: {} }, ""],
])(
  "an upload answered with %s returns the address only if it can be used",
  async (_what, answer, expected) => {
    backend.answerNext(UPLOADS, answer);
    expect(await uploadExpensePhotoFirst(await createPhoto("a.jpg"))).toBe(expected);
  },
);

test("a web address isn't uploaded, and nothing is sent without a backend", async () => {
  expect(await uploadExpensePhotoFirst(" HTTP://f.test/1.jpg ")).toBe("HTTP://f.test/1.jpg");
  expect(await uploadExpensePhotoFirst(" ")).toBe("");
  await addExpense("PC-a");
  setServerEnv("prod");
  expect(await uploadExpensePhotoFirst(await createPhoto("a.jpg"))).toBe("");
  expect(await retryPendingExpensePhotos()).toBe(0);
  expect(await listQueuedIds()).toEqual(["PC-a"]);
  expect(backend.requests).toEqual([]);
});

test("an expense that is sent twice is booked once, and never with a photo address that is too long", async () => {
  const post = {
    rowId: "EX-1",
    clientExpenseId: " 1 ",
    kind: "EXPENSE",
    amount: -12500.6,
    note: "Gas",
    occurredAt: "2026-12-23T05:00:00.000Z",
    photoUrl: `${LONGEST_URL}a`,
  };
  const refused = { posted: false, serverId: "", duplicate: false, photoUrl: "" };
  expect(await postExpenseToTerminal({ ...post, clientExpenseId: " " })).toEqual(refused);
  backend.answerNext(EXPENSES, { drop: "after" });
  expect(await postExpenseToTerminal(post)).toEqual(refused);
  const { rowId, photoUrl, ...known } = { ...post, clientExpenseId: "1", amount: -12501 };
  expect(listSentBodies("expenses")).toEqual([known]);
  expect(await postExpenseToTerminal(post)).toMatchObject({ posted: true, duplicate: true });
  expect(await getJSON("tamboru.expense.server.EX-1")).toBe("1");
  expect(backend.merchant.floor.expenses).toHaveLength(1);
});

test("a photo stays queued until the backend has confirmed it", async () => {
  await addExpense("EX-a");
  await run("UPDATE tr_branchexpense SET photoPath = 'https://f.test/a.jpg'");
  await markPhotoPending("EX-a", "https://f.test/a.jpg");
  await addExpense("PC-b", -12500.6);
  await addExpense("EX-c");
  await run("DELETE FROM tr_branchexpense WHERE id = 'EX-c'");
  const [, { docPath = "" } = {}] = await listPhotoPending();

  backend.answerNext(EXPENSES, { status: 201, body: { data: { id: 77 } } });
  expect(await retryPendingExpensePhotos()).toBe(1);
  expect(await listQueuedIds()).toEqual(["PC-b"]);
  const [post] = listSentBodies("expenses");
  expect(post).toMatchObject({ clientExpenseId: "PC-b", kind: "PETTY_CASH", amount: -12501 });

  backend.answerNext(EXPENSES, { status: 409, body: { existingId: "77" } });
  expect(await retryPendingExpensePhotos()).toBe(1);
  expect(await getJSON(INDEX)).toEqual([]);
  const newest = [...backend.merchant.floor.uploads.keys()].at(-1);
  const row = await queryFirst(
    `SELECT photoPath, (SELECT group_concat(docPath) FROM tr_branchexpensedocument
       WHERE expenseId = 'PC-b') AS docs
     FROM tr_branchexpense WHERE id = 'PC-b'`,
  );
  expect(row).toEqual({ photoPath: newest, docs: `${newest},file:///other` });
  expect(isThere(docPath)).toBe(false);
});

test("photos that can't be uploaded don't hold up the others", async () => {
  for (let id = 1; id <= 12; id += 1) await addExpense(`EX-${id}`);
  const release = backend.answerAlways(UPLOADS, { status: 413, body: {} });
  expect(await retryPendingExpensePhotos()).toBe(0);
  release();
  expect((await listQueuedIds()).slice(0, 3)).toEqual(["EX-11", "EX-12", "EX-1"]);
  expect(await retryPendingExpensePhotos(2)).toBe(2);
  expect(backend.merchant.floor.expenses).toMatchObject([
    { clientExpenseId: "11" },
    { clientExpenseId: "12" },
  ]);
  expect([await listPhotoPending(0), await listPhotoPending(3)]).toMatchObject([
    { length: 1 },
    { length: 3 },
  ]);
});

test("a queued photo is kept when the original file is deleted, and is replaced by a newer one", async () => {
  const [first, second] = [await createPhoto("1.jpg"), await createPhoto("2.jpg")];
  await Promise.all([markPhotoPending("EX-1", first), markPhotoPending("EX-2", second)]);
  await rm(fileURLToPath(first));
  const [kept] = await listPhotoPending();
  expect(await uploadExpensePhotoFirst(kept?.docPath ?? "")).toMatch(/^http:/);

  await markPhotoPending("EX-1", second);
  expect(isThere(kept?.docPath ?? "")).toBe(false);
  // As if the upload of the first photo had ended only now.
  await clearPhotoPending("EX-1", kept?.docPath);
  expect(await listQueuedIds()).toEqual(["EX-1", "EX-2"]);
  await clearPhotoPending("EX-1");
  expect(await listQueuedIds()).toEqual(["EX-2"]);
});

test("the camera's large file is deleted once the photo is scaled", async () => {
  const [large, small] = [await createPhoto("large.jpg"), await createPhoto("small.jpg")];
  const warn = jest.spyOn(console, "warn").mockImplementation(() => {});
  unitPictures.scaled = new Error("out of memory");
  expect(await preparePhoto(large, 2592, 1944)).toBe(large);
  warn.mockRestore();
  unitPictures.scaled = small;
  expect(await preparePhoto(large, 2592, 1944)).toBe(small);
  await waitUntil(() => !isThere(large));
  expect(isThere(small)).toBe(true);
});

test("an expense's photo is sent although its form is closed before the expense is stored", async () => {
  await exec(`INSERT INTO tr_shiftlog (id, branchId, status, clockIn)
    VALUES ('s', 'B001', 'open', '2026')`);
  const photo = await createPhoto("slip.jpg");
  const closeForm = holdPhoto(photo);
  const release = backend.answerAlways(UPLOADS, { status: 503, body: {} });
  // Saving first reads the drawer's session from the store, which is slow now.
  unitStore.gate = new Promise((resolve) => setTimeout(resolve, 200));
  const entry = { kind: "PETTY_CASH", amount: -5000, account: "Gas", note: "Gas", photo } as const;
  const saving = saveExpenseEntry(entry);
  closeForm();
  const { photo: copy, told } = await saving;
  expect(await told).toEqual({ photo: copy, isPhotoWaiting: true });
  await waitUntil(() => !isThere(photo));
  expect(isThere(copy)).toBe(true);
  release();
  expect(await retryPendingExpensePhotos()).toBe(1);
  expect(isThere(copy)).toBe(false);
  await exec("DELETE FROM tr_shiftlog");
});

test("the start deletes photos of the last run, but none that an expense or a screen needs", async () => {
  const [left, shown, unsent] = [
    await createPhoto("left.jpg"),
    await createPhoto("shown.jpg"),
    await createPhoto("unsent.jpg"),
  ];
  const closeScreen = holdPhoto(shown);
  // The expense has the original photo, because the device had no room for a copy.
  jest.spyOn(pictures, "keepFile").mockRejectedValueOnce(new Error("no space left"));
  const entry = { kind: "EXPENSE", amount: -5000, account: "Gas", note: "Gas" } as const;
  backend.answerAlways(UPLOADS, { status: 503, body: {} });
  await (await saveExpenseEntry({ ...entry, photo: unsent })).told;
  await deleteLeftoverPhotos();
  expect([left, shown, unsent].map(isThere)).toEqual([false, true, true]);
  closeScreen();
  await waitUntil(() => !isThere(shown));
});

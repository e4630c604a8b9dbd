/*
 * Tests the expense and petty cash screens by driving the rendered navigation against a local
 * database and, for photos, files in a temporary folder. Before each test the session, terminal,
 * currency and tables are set to a known state with one open shift, and only then is the app
 * rendered. A test then opens a route, finds controls by their accessible names, and compares what
 * the screen shows with the stored rows, the outbox or the files. The waits run in real time, so
 * steps must stay in order.
 */
import { existsSync } from "node:fs";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { connectDevice } from "../../../tests/unit/device";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { keepOnlyItems, listOutbox, whenRestored } from "../../backend/outbox/outbox";
import { exec, initDb, query } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setCachedCurrency } from "../../base/money/currency";
import { removeItem, setJSON } from "../../base/store";
import { unitPictures } from "../../platform/pictures.unit";
import { setTerminal } from "../../session/binding";
import { setDeviceRole } from "../../session/device/deviceRole";
import { saveSession } from "../../session/session";
import { adoptTerminalBinding } from "../../session/terminal";
import { savePinHash } from "../../staff/pins/pinRecords";
import { goBack, openRoute } from "../navigation";

/**
 * Waits in real time inside act, so that state updates from database work and navigation are
 * applied before the next step looks at the screen.
 */
const pause = (ms = 300) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));
/**
 * getByRole throws unless exactly one button matches, so a press also checks that the button is
 * there. A plain string must match the whole name.
 */
const press = async (name: string | RegExp) => {
  fireEvent.press(screen.getByRole("button", { name }));
  await pause();
};
const type = (label: RegExp, text: string) =>
  fireEvent.changeText(screen.getByLabelText(label), text);
const readStoredEntries = () => query("SELECT amount, note, coaName, userId FROM tr_branchexpense");

// The order matters. The tables must exist before they are emptied, and the outbox must be
// restored before its items are dropped, or restored items could turn up in the middle of a test.
beforeEach(async () => {
  setLang("en");
  setDeviceRole("kasir");
  setCachedCurrency("IDR");
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  saveSession({ userId: "2", username: "bima" });
  await Promise.all([initDb(), whenRestored()]);
  keepOnlyItems([]);
  // The tests compare whole tables, so rows of an earlier test would make them fail. The open
  // shift belongs to B001, the same branch as the terminal above.
  await exec(`DELETE FROM tr_shiftlog; DELETE FROM tr_branchexpense; DELETE FROM ms_coa;
    DELETE FROM ms_posuser;
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn) VALUES ('s', 'B001', 'open', '2026')`);
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn bound />
    </DeviceScreen>,
  );
  await pause();
});
afterEach(() => setCachedCurrency("IDR"));

test("an expense is saved once it has a name and an amount, also in dollars", async () => {
  setCachedCurrency("AUD");
  act(() => openRoute("Expense"));
  await pause();
  await press("+ Add");
  type(/^Expense name/, " Gas ");
  await press("Save Expense");
  // The name has been typed but not the amount, so this first press must store nothing.
  expect(await readStoredEntries()).toEqual([]);
  type(/^Amount/, "12.50");
  await press("Save Expense");
  // The name is stored without its outer spaces, the amount is negative because cash leaves the
  // till, and the user id is the one of the session saved before the test.
  expect(await readStoredEntries()).toEqual([
    { amount: -12, note: "Gas", coaName: "Operational", userId: "2" },
  ]);
  screen.getByText("-A$12.00");
  // The amount field is gone, which shows that the form closed after saving.
  expect(screen.queryByLabelText(/^Amount/)).toBeNull();
});

test("petty cash that couldn't be stored stays in the form", async () => {
  act(() => openRoute("PettyCashForm"));
  await pause();
  // With rupiah as the currency, the dot groups thousands and the letters are dropped: "45.000
  // rupiah" is stored as 45000.
  type(/^Amount/, "45.000 rupiah");
  type(/^Description/, " Gas ");
  type(/^Note/, " LPG ");
  // Renaming the table makes the real write fail. It gets its name back right after the press, so
  // that the second attempt can succeed with the same form.
  await exec("ALTER TABLE tr_branchexpense RENAME TO elsewhere");
  await press(/^Save - Rp/);
  await exec("ALTER TABLE elsewhere RENAME TO tr_branchexpense");
  screen.getByText(/^Local database is not ready/);
  // The spaces are still there, so the form kept exactly what was typed. The outbox must be empty
  // too: an entry that isn't stored here must not be queued for the server.
  expect(screen.getByLabelText(/^Description/).props.value).toBe(" Gas ");
  expect(listOutbox()).toEqual([]);

  await press(/^Save - Rp/);
  screen.getByText("Petty Cash Recorded");
  // Description and note are trimmed and joined with " | ". The stored row has a negative amount,
  // -45000, while the queued item below carries a positive 45000 and tells the kind of movement by
  // its `op`.
  expect(await readStoredEntries()).toMatchObject([{ amount: -45000, note: "Gas | LPG" }]);
  expect(listOutbox()).toMatchObject([{ payload: { op: "be-cash-move", amount: 45000 } }]);
  await press("Record Again");
  expect(screen.getByLabelText(/^Description/).props.value).toBe("");
});

test("a slip's photo is deleted when it is replaced or removed, or when its form is left", async () => {
  const folder = await mkdtemp(join(tmpdir(), "slips-"));
  unitPictures.cache = pathToFileURL(folder).href;
  // Writes a file, makes it the next picture that the camera returns, and presses the button.
  // Checking that the file still exists afterwards means that a later deletion must come from the
  // step that follows.
  const takePhoto = async (name: string, button: string) => {
    const path = join(folder, name);
    await writeFile(path, name);
    unitPictures.photo = { uri: pathToFileURL(path).href, width: 800, height: 600 };
    await press(button);
    expect(existsSync(path)).toBe(true);
    return path;
  };
  // Deletion can finish after the press has returned, so this polls instead of checking once.
  const expectDeleted = (path: string) => waitFor(() => expect(existsSync(path)).toBe(false));

  act(() => openRoute("Expense"));
  await pause();
  await press("+ Add");
  // The button's name changes once the form has a photo, which is why the second picture is
  // requested with "Change Photo". Taking 2.jpg must delete 1.jpg, and "Delete" must then delete
  // 2.jpg.
  const replaced = await takePhoto("1.jpg", "Take Photo");
  const removed = await takePhoto("2.jpg", "Change Photo");
  await expectDeleted(replaced);
  await press("Delete");
  await expectDeleted(removed);

  act(() => openRoute("PettyCashForm"));
  await pause();
  // On this form the button is called "Camera" whether or not there is a photo already.
  const replacedSlip = await takePhoto("3.jpg", "Camera");
  const slip = await takePhoto("4.jpg", "Camera");
  await expectDeleted(replacedSlip);
  // Leaving the form without saving must delete the photo that it still holds. `void` makes the
  // callback return nothing, so act runs synchronously.
  act(() => void goBack());
  await expectDeleted(slip);
  unitPictures.cache = "";
  await rm(folder, { recursive: true });
});

const ACCOUNTS = "GET v1/pull/expense-chart-of-accounts";

test("an account that the user has chosen stays chosen when the merchant's list arrives late", async () => {
  const backend = await connectDevice();
  // The list stored on this device and the one from the server have no name in common, so each
  // radio button shows which list it came from.
  await setJSON("tamboru.expense.coa", ["Kas Kecil", "Bahan Baku"]);
  const items = [{ coaName: "Es batu" }, { coaName: "Gaji" }];
  // The answer must be held before the route is opened, because opening the form can start the
  // request. It is only sent by list.send().
  const list = backend.holdNext(ACCOUNTS, { body: { data: { items } } });
  act(() => openRoute("PettyCashForm"));
  await pause();
  fireEvent.press(screen.getByRole("radio", { name: "Kas Kecil" }));
  list.send();
  await pause(1000);
  // "Kas Kecil" isn't in the new list but stays because the user chose it. "Bahan Baku" wasn't
  // chosen, so it disappears with the old list.
  expect(screen.getByRole("radio", { name: "Kas Kecil" })).toBeChecked();
  expect(screen.queryByRole("radio", { name: "Bahan Baku" })).toBeNull();
  await backend.close();
});

test("petty cash offers a built-in account until the merchant's accounts have arrived", async () => {
  const backend = await connectDevice();
  // With no stored list, the form has to fall back on its built-in account.
  await removeItem("tamboru.expense.coa");
  const list = backend.holdNext(ACCOUNTS, { body: { data: { items: [{ coaName: "Es batu" }] } } });
  act(() => openRoute("PettyCashForm"));
  await pause();
  expect(screen.getByRole("radio", { name: "Operasional" })).toBeChecked();
  list.send();
  await pause(1000);
  // Nobody has chosen the built-in account, so the merchant's list replaces it and its first
  // account becomes checked. A choice made by the user would have stayed, as in the test above.
  expect(screen.getByRole("radio", { name: "Es batu" })).toBeChecked();
  expect(screen.queryByRole("radio", { name: "Operasional" })).toBeNull();
  await backend.close();
});

test("an entry is shown as approved only once the approval is stored", async () => {
  await exec(`INSERT INTO tr_branchexpense (id, amount, note, createdAt) VALUES ('PC-1', 5, 'Es', '1');
    INSERT INTO ms_posuser (id, username) VALUES ('1', 'ratna')`);
  const terminal = { terminalId: "11", terminalCode: "T01", tag: "kasir", deviceId: "a" };
  act(() => void adoptTerminalBinding({ ...terminal, branchId: "B001", branchName: "Kemang" }));
  // The PIN belongs to user 1, while the session belongs to user 2.
  await savePinHash("1", "135790");
  act(() => openRoute("PettyCash"));
  await pause();
  await press("Pending approval");
  for (const digit of "135790") fireEvent.press(screen.getByRole("button", { name: digit }));
  // The user id is taken away after the digits are entered but before OK, so the PIN is complete
  // and the approval still can't be stored.
  act(() => void saveSession({ userId: "", username: "bima" }));
  await press("OK");
  await pause(1000);
  screen.getByText(/^Approver identity unknown/);
  expect(screen.queryByText("Approved")).toBeNull();
  act(() => void saveSession({ userId: "2", username: "bima" }));
  // The digits aren't entered again: after the failure, the dialog still holds them, and OK alone
  // repeats the attempt.
  await press("OK");
  await pause(1000);
  screen.getByText("Approved");
});

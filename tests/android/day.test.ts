import { mkdirSync, readFileSync } from "node:fs";
import path from "node:path";
import type { DemoBackend } from "../../demo/backend";
import { parsePrintData, printedTextsOf } from "../../demo/paper";
import { buildIfStale, findAndroidCode } from "../../scripts/appBuild";
import { expect, test } from "../browser/device";
import { findStaffMember } from "../browser/userSteps";
import { startApp, type Tablet } from "./tablet";

test.beforeAll(async () => {
  test.setTimeout(300_000);
  const { ok, output } = await buildIfStale("android");
  if (!ok) throw new Error(`${output}\nThe Android app could not be built.`);
});

async function openTill(tablet: Tablet, backend: DemoBackend): Promise<void> {
  const { tap, type } = tablet;
  const [branch] = backend.merchant.branches;
  const cashier = findStaffMember(backend, "bima");
  await type("Server", backend.url);
  await tap("Save");
  await tap(/Kopi Lembayung Kemang/);
  await tap("Select Branch");
  await tap(/KMGKSR1/);
  await type("Terminal PIN", branch?.terminals[0]?.pin ?? "");
  await tap("Terminal PIN");

  await type("Username or email", cashier.username);
  await type("Password", cashier.password);
  await tap("Sign In");
  await type("Staff PIN", cashier.pin);
  await tap("Sign In");

  await tap(/^Attendance/);
  await type(/PIN$/, cashier.pin);
  await tap("Clock In ›");
  await expect.poll(tablet.readTexts).toContain("Clocked In");
  await tap("Back");
  await tap("Shift ›");
  await type("Opening Float", "300000");
  await tap(/^Open Shift ·/);
  await type(/PIN$/, findStaffMember(backend, "ratna").pin);
  await tablet.submit(/PIN$/);
  await expect.poll(tablet.readTexts).toContain("Saved");
}

async function addPrinter({ tap, type, readTexts }: Tablet): Promise<void> {
  await tap("Open menu");
  await tap("Settings");
  await tap(/^Printer Connections/);
  await type(/^Station name/, "Kasir");
  await tap("LAN");
  await tap("Add Station");
  await expect.poll(readTexts).toContain("Kasir - Primary");
  await tap("Back");
}

test("a till on Android sells and prints, and has lost nothing after Android has ended the app", async ({
  backend,
}) => {
  const storage = test.info().outputPath("tablet");
  mkdirSync(storage, { recursive: true });
  const code = findAndroidCode();
  const tablet = startApp(code, storage);
  const { tap } = tablet;
  await openTill(tablet, backend);
  await addPrinter(tablet);

  const body = JSON.stringify({ branchId: "B001" });
  await fetch(`${backend.url}/demo/guest-order`, { method: "POST", body });
  await tablet.waitForCall("ExpoNotificationScheduler.scheduleNotificationAsync");

  // The backend stores this sale, but the app gets no answer.
  const { arrived } = backend.holdNext("POST api/merchant/orders/pos");
  await tap("Open menu");
  await tap("Orders");
  await tap("Bubur Ayam");
  await tap(/^Pay \|/);
  await tap(/^Exact amount/);
  await tap(/^Pay Rp/);
  await tap("Print Receipt");
  const [, , receipt] = await tablet.waitForCall("TamboruPrinter.printLan");
  const printed = printedTextsOf(parsePrintData(Buffer.from(String(receipt), "base64")));
  expect(printed.join("\n")).toMatch(/TOTAL +Rp 33\.600/);

  await tap("Back");
  await tap("+ New Transaction");
  await tap("Lontong Sayur");
  await arrived;
  await tablet.moveToBackground();
  const storedValues = path.join(storage, "ExpoSQLiteStorage");
  await expect.poll(() => readFileSync(storedValues).includes("tamboru.unsavedOrder")).toBe(true);
  await tablet.kill();

  const restarted = startApp(code, storage);
  await restarted.tap("+ New Transaction");
  await restarted.tap("Saved");
  await expect.poll(async () => String(await restarted.readTexts())).toContain("1 item");
  await expect
    .poll(() => backend.merchant.orders.filter(({ source }) => source === "POS"))
    .toMatchObject([{ paymentStatus: "PAID", payments: [{ amount: 33_600 }] }]);
  await restarted.kill();
});

/*
 * Runs the whole seeding of a device against a test database and in-memory stores, and checks what
 * is found in them afterwards. An app start is simulated by loading the modules afresh while the
 * stored data stay, so a test can start the app several times in a row. Between starts, tests
 * change rows, bind a terminal or choose a server. They cover the first start, repeated starts,
 * failures, the demo sales and shift, and the removal of demo data.
 */
import { wipeDevice } from "../../../tests/unit/wipeDevice";
import { unitStore } from "../../platform/keyValue.unit";
import { unitSecrets } from "../../platform/secureStore.unit";

/** Starts the app again with what is stored on the device. */
function startApp(demoPin = "", dummy = "") {
  // Without this, `require` would return the modules of the previous start, with the state they
  // hold in memory.
  jest.resetModules();
  const { buildSettings }: typeof import("../../platform/buildSettings") =
    require("../../platform/buildSettings");
  // Must come after the reset, to reach the new settings object, and before the other modules are
  // loaded, in case they read the settings while loading.
  Object.assign(buildSettings, { demoPin, dummy });
  // These modules come from one registry, so they share one database connection and one session.
  return {
    ...(require("./seedIfEmpty") as typeof import("./seedIfEmpty")),
    ...(require("../../base/seedReady") as typeof import("../../base/seedReady")),
    ...(require("./demoData") as typeof import("./demoData")),
    ...(require("./demoShift") as typeof import("./demoShift")),
    ...(require("../../base/db/database") as typeof import("../../base/db/database")),
    ...(require("../../staff/pins/attendancePin") as typeof import("../../staff/pins/attendancePin")),
    ...(require("../../shop/drawer/shiftGuard") as typeof import("../../shop/drawer/shiftGuard")),
    ...(require("../../session/server") as typeof import("../../session/server")),
    ...(require("../../session/terminal") as typeof import("../../session/terminal")),
  };
}

type App = ReturnType<typeof startApp>;

async function startAndSeed(demoPin?: string, dummy?: string): Promise<App> {
  const app = startApp(demoPin, dummy);
  await app.seedIfEmpty();
  return app;
}

/** Runs a query that returns one column. Returns the values of that column. */
async function queryColumn(app: App, sql: string): Promise<unknown[]> {
  return (await app.query(sql)).flatMap((row) => Object.values(row));
}

/**
 * "B001" is the demo branch; another id makes the device belong elsewhere. The id also serves as
 * the branch name.
 */
function bind({ adoptTerminalBinding }: App, branchId: string): void {
  adoptTerminalBinding({
    terminalId: "11",
    terminalCode: "T01",
    branchId,
    branchName: branchId,
    deviceId: "3fa29c01b7d84e56",
    tag: "kasir",
  });
}

const listUsers = ({ query }: App) =>
  query("SELECT id, username, branchId, role FROM ms_posuser ORDER BY id");

// Loads the modules once, because the first time takes longer than the time limit of a test.
beforeAll(() => void startApp(), 60_000);
// Starts keep what is stored, so data of one test would otherwise reach the next.
beforeEach(wipeDevice);

test("a new device has an owner and a cashier, and later changes by users stay", async () => {
  const first = startApp();
  // Asked before the seeding starts, so this promise has to be fulfilled by it.
  const ready = first.whenSeedReady();
  // With -1, the answer is false at once, although nothing has been seeded. Waiting without such a
  // limit would hang here.
  expect([await first.whenSeedReady(-1), first.isSeedReady()]).toEqual([false, false]);
  expect(await first.seedIfEmpty()).toEqual({ seeded: true });
  expect([await ready, first.isSeedReady()]).toEqual([true, true]);
  expect(await listUsers(first)).toEqual([
    { id: "u-admin", username: "admin", branchId: "B001", role: "Merchant Owner" },
    { id: "u-kasir", username: "kasir", branchId: "B001", role: "Merchant Staff" },
  ]);
  // No demo PIN is set at this start, so the owner is the only one with a stored PIN, and must
  // change it.
  expect([...unitSecrets.values.keys()]).toEqual(["tamboru.pin.u-admin"]);
  expect(unitStore.values.get("tamboru.pin.mustChange.u-admin")).toBe("1");

  // Mixes changes that must last, such as the price and the balance, with damage that the next
  // start must repair: the owner's empty role and the deleted cashier.
  await first.exec(`
    UPDATE ms_posuseraccess SET flagAllow = 1 WHERE accessKey = 'order.void';
    UPDATE ms_posuser SET role = '' WHERE id = 'u-admin';
    UPDATE ms_menu SET price = 16000 WHERE id = 'm-nasi-goreng';
    UPDATE ms_member SET depositBalance = 5 WHERE id = 'M001';
    DELETE FROM ms_table WHERE id = 'A1';
    DELETE FROM ms_member WHERE id = 'M002';
    DELETE FROM ms_posuser WHERE id = 'u-kasir'`);
  const adminPin = unitSecrets.values.get("tamboru.pin.u-admin");
  const second = startApp("1357");
  // `seeded` is false because the device had its data before, yet the start still repairs the
  // users.
  expect(await second.seedIfEmpty()).toEqual({ seeded: false });
  expect(await listUsers(second)).toMatchObject([
    { role: "Merchant Owner" },
    { username: "kasir" },
  ]);
  // The demo PIN of the second start goes to the cashier, who has none. The owner's PIN must not
  // change.
  expect(unitSecrets.values.get("tamboru.pin.u-admin")).toBe(adminPin);
  expect(await second.verifyAttendancePin("1357")).toEqual({ ok: true, userId: "u-kasir" });
  // "order.void" is missing from the list because it was allowed above, and that choice stays.
  expect(
    await second.query("SELECT userId, accessKey FROM ms_posuseraccess WHERE flagAllow = 0"),
  ).toEqual(
    ["order.cancel", "sale.refund", "settings.edit"].map((accessKey) => ({
      userId: "Merchant Staff",
      accessKey,
    })),
  );
  expect(await queryColumn(second, "SELECT price FROM ms_menu WHERE id = 'm-nasi-goreng'")).toEqual(
    [16_000],
  );
  // M001 keeps the changed balance of 5. M002 was deleted, so it comes back with its first
  // balance.
  expect(await queryColumn(second, "SELECT depositBalance FROM ms_member")).toEqual([5, 500_000]);
  // The top-up of M002 was still there when the member came back, so it must not be added twice.
  expect(await queryColumn(second, "SELECT COUNT(*) FROM tr_memberdeposit")).toEqual([2]);
  expect(await queryColumn(second, "SELECT COUNT(*) FROM ms_table")).toEqual([8]);

  // If nothing is missing, a start writes nothing.
  const third = await startAndSeed();
  // `total_changes()` counts the rows written through this connection since it was opened, and the
  // third start has opened its own.
  expect(await queryColumn(third, "SELECT total_changes()")).toEqual([0]);
});

test("the sign-in doesn't wait if the built-in data can't be written", async () => {
  const { exec, initDb, seedIfEmpty, whenSeedReady } = startApp();
  await initDb();
  // Makes the seeding fail at a table that it needs.
  await exec("DROP TABLE ms_station");
  await expect(seedIfEmpty()).rejects.toThrow(/ms_station/);
  // Even a failed seeding must end the wait, or nobody could sign in.
  expect(await whenSeedReady()).toBe(true);
  // The next start has to recover by itself, including the missing table.
  expect(await startApp().seedIfEmpty()).toEqual({ seeded: true });
});

test("no PIN is replaced if the secure storage can't be read for a moment", async () => {
  await startAndSeed();
  const adminPin = unitSecrets.values.get("tamboru.pin.u-admin");
  const app = startApp();
  // There is no reset in between, so this is the same object that the app uses, and the mock below
  // reaches it.
  const { secureStore }: typeof import("../../platform/secureStore") =
    require("../../platform/secureStore");
  // A failed read must not be taken for a missing PIN, which would lead to a new one.
  jest.spyOn(secureStore, "get").mockRejectedValue(new Error("busy"));
  await app.seedIfEmpty();
  expect(unitSecrets.values.get("tamboru.pin.u-admin")).toBe(adminPin);
});

const SALES = `SELECT salesNum, subtotal, discount, tax, serviceCharge, platformFee, ongkir, rounding,
  grandTotal, changeAmount, paymentMethod, salesMode, voucherAmount, branchId, shiftId, status
  FROM tr_saleshead ORDER BY salesNum`;

// An unbound device writes the sales directly, while a bound one goes through `saveSale`. Both
// ways must give the same rows.
test.each([false, true])(
  "the totals of the demo sales are right (on a terminal: %p)",
  async (isTerminal) => {
    const app = startApp("", "1");
    // Must come before the seeding, which chooses the way by the binding.
    if (isTerminal) bind(app, "B001");
    await app.seedIfEmpty();
    const sold = { branchId: "B001", shiftId: "seed-shift-pagi", status: "paid" };
    // Values that most of the sales share. Each expected row spreads them first, so that its own
    // fields can replace them.
    const free = {
      discount: 0,
      voucherAmount: 0,
      platformFee: 0,
      ongkir: 0,
      changeAmount: 0,
      ...sold,
    };
    // The tax is contained in the prices and not added. SEED-001: 35,000 + 1,750 service + 50
    // rounding = 36,800. SEED-002: 26,000 - 10,000 + 800 = 16,800. SEED-004: 21,000 + 1,050
    // service + 1,050 platform fee = 23,100, so 25,000 in cash gives 1,900 change. Its voucher of
    // 10,000 covers the whole delivery fee of 8,000, which leaves `ongkir` at 0.
    expect(await app.query(SALES)).toEqual([
      {
        ...free,
        salesNum: "SEED-001",
        subtotal: 35_000,
        tax: 3_468,
        serviceCharge: 1_750,
        rounding: 50,
        grandTotal: 36_800,
        changeAmount: 3_200,
        paymentMethod: "Tunai",
        salesMode: "DINE_IN",
      },
      {
        ...free,
        salesNum: "SEED-002",
        subtotal: 26_000,
        discount: 10_000,
        voucherAmount: 10_000,
        tax: 1_586,
        serviceCharge: 800,
        rounding: 0,
        grandTotal: 16_800,
        paymentMethod: "QRIS",
        salesMode: "TAKEAWAY",
      },
      {
        ...free,
        salesNum: "SEED-003",
        subtotal: 51_000,
        discount: 10_000,
        voucherAmount: 10_000,
        tax: 4_063,
        serviceCharge: 2_050,
        rounding: 50,
        grandTotal: 43_100,
        paymentMethod: "QRIS",
        salesMode: "TAKEAWAY",
      },
      {
        ...free,
        salesNum: "SEED-004",
        subtotal: 21_000,
        tax: 2_081,
        serviceCharge: 1_050,
        platformFee: 1_050,
        rounding: 0,
        grandTotal: 23_100,
        changeAmount: 1_900,
        paymentMethod: "Tunai",
        salesMode: "GOFOOD",
      },
    ]);
    // The delivery voucher isn't a discount on the bill. What it took off, 8,000 and not its full
    // 10,000, is stored here.
    expect(await queryColumn(app, "SELECT infoValue FROM tr_salesinfo")).toEqual(["8000"]);
    // SEED-002 uses up one of the 50 vouchers V001. No demo sale has the code of V002; the other
    // two codes belong to promotions.
    expect(await queryColumn(app, "SELECT quota FROM ms_voucher ORDER BY id")).toEqual([49, 100]);
    // Four sales with two dishes each. The quantity doesn't add rows.
    expect(await queryColumn(app, "SELECT COUNT(*) FROM tr_salesmenu")).toEqual([8]);
    expect(await queryColumn(app, "SELECT id FROM tr_kitchenticket ORDER BY id LIMIT 1")).toEqual([
      "kt-SEED-001",
    ]);
    // The UTC date of 24 hours ago.
    const yesterday = new Date(Date.now() - 86_400_000).toISOString().slice(0, 10);
    for (const table of ["tr_saleshead", "tr_salespayment", "tr_kitchenticket"]) {
      expect(
        await queryColumn(app, `SELECT createdAt FROM ${table} WHERE salesNum = 'SEED-001'`),
      ).toEqual([`${yesterday} 12:30:00`]);
    }
    expect(
      await app.query("SELECT qty, stationId FROM ms_branchmenu WHERE menuId = 'm-jus-alpukat'"),
    ).toEqual(Array(4).fill({ qty: 3, stationId: "st-kasir" }));
  },
);

test("the demo shift is open in the demo branch, and closed in any other", async () => {
  const first = await startAndSeed("", "1");
  bind(first, "B001");
  expect(await first.ensureShiftOpen(undefined, "")).toBe(true);
  bind(first, "57");
  // Branch 57 isn't the demo branch, so this closes the shift that was just usable.
  await first.closeDemoShift();
  const second = await startAndSeed("", "1");
  expect(await second.getShiftBlockKind()).toBe("closed");
  // There is still a single row, so the second start hasn't opened another shift. The "Z" shows
  // that `closeDemoShift` set the time, as an ISO string.
  expect(await second.query("SELECT status, clockOut FROM tr_shiftlog")).toEqual([
    { status: "closed", clockOut: expect.stringMatching(/Z$/) },
  ]);
});

/**
 * The tables of sales and their dishes are left out, because a sale made by a user must stay
 * there.
 */
const DEMO_TABLES = [
  ..."ms_member ms_voucher ms_promotion ms_menu ms_branchmenu ms_category ms_table".split(" "),
  ..."ms_paymentmethod tr_memberdeposit tr_shiftlog tr_salespayment tr_branchexpense".split(" "),
];

const countDemoRows = async (app: App) =>
  (
    await Promise.all(DEMO_TABLES.map((name) => queryColumn(app, `SELECT COUNT(*) FROM ${name}`)))
  ).flat();

test.each([
  [
    "a server is chosen",
    (app: App) => {
      app.setCustomBaseUrl("http://127.0.0.1:1");
      app.setServerEnv("custom");
    },
  ],
  ["a terminal is bound", (app: App) => bind(app, "B001")],
])("once %s, all demo data are deleted and never written again", async (_, connect) => {
  const demo = await startAndSeed();
  // A user's sale that refers to a demo member, voucher, shift and dish, and a renamed demo table.
  // None of this may save the demo rows: as nothing has been pulled yet, the id alone decides.
  await demo.exec(`
    INSERT INTO tr_saleshead (salesNum, memberId, tableNo, voucherCode, shiftId)
      VALUES ('TRX-1', 'M001', 'B2', 'hemat10k', 'seed-shift-pagi');
    INSERT INTO tr_salesmenu (id, salesNum, menuId, menuName)
      VALUES ('1', 'TRX-1', 'm-air-mineral', 'Air Mineral');
    UPDATE ms_table SET tableNo = 'Balkon' WHERE id = 'C3'`);
  connect(demo);
  await demo.removeDemoDataOnceConnected();
  const none = DEMO_TABLES.map(() => 0);
  expect(await countDemoRows(demo)).toEqual(none);
  // The line of the user's sale keeps its own copy of the dish name, although the dish is gone
  // from the menu.
  expect(await queryColumn(demo, "SELECT salesNum || menuName FROM tr_salesmenu")).toEqual([
    "TRX-1Air Mineral",
  ]);
  expect(await queryColumn(demo, "SELECT DISTINCT key1 FROM ms_setting")).not.toContain("Tax");

  // The hidden setting for the server type is set to "Prod".
  demo.setServerEnv("prod");
  // The device is taken back out of the branch before the next start. The mark "merchant" must
  // still prevent new demo data.
  demo.exitBranchAll();
  expect(await countDemoRows(await startAndSeed())).toEqual(none);
});

test("a merchant's row with a demo id stays, and so does a demo shift with sales", async () => {
  const mixed = await startAndSeed();
  // The row in `tr_sync` says that data have been pulled, so a demo row is deleted only if its
  // name matches too. "Ani" isn't the demo name of M001, so that member stays, while M002 goes.
  // The sale keeps the demo shift.
  await mixed.exec(`
    UPDATE ms_member SET memberName = 'Ani' WHERE id = 'M001';
    INSERT INTO tr_saleshead (salesNum, shiftId) VALUES ('TRX-1', 'seed-shift-pagi');
    INSERT INTO tr_sync VALUES ('menu', '2026-01-02', '2026-01-03')`);
  mixed.setCustomBaseUrl("http://127.0.0.1:1");
  mixed.setServerEnv("custom");
  // No explicit call removes the data here; the start has to do it.
  const real = await startAndSeed();
  expect(await queryColumn(real, "SELECT memberName FROM ms_member")).toEqual(["Ani"]);
  expect(await queryColumn(real, "SELECT status FROM tr_shiftlog")).toEqual(["open"]);
  // Only the pull time is emptied, so that everything is pulled again. The push time stays.
  expect(
    await queryColumn(real, "SELECT pushDateTime || '/' || pullDateTime FROM tr_sync"),
  ).toEqual(["2026-01-02/"]);
});

test("no demo data are written if the store can't be read at the start", async () => {
  const app = startApp();
  // The database is opened while the store still works, so the refusal affects only the seeding.
  await app.initDb();
  unitStore.refuses = true;
  // `finally` lets the store work again even if the seeding rejects.
  await app.seedIfEmpty().finally(() => {
    unitStore.refuses = false;
  });
  expect(await countDemoRows(app)).toEqual(DEMO_TABLES.map(() => 0));
});

test("the demo data of older versions are deleted only once, because the backend may use their ids later", async () => {
  const app = startApp();
  await app.initDb();
  // Used twice: first as leftovers of an older version, then as rows that the backend sends. The
  // second time, V001 exists already, hence the conflict clause.
  const add = ({ exec }: App) =>
    exec(`
      INSERT INTO ms_menu (id, menuName) VALUES ('M001', 'Soto');
      INSERT INTO ms_posuser (id, username) VALUES ('U07', 'sari');
      INSERT INTO tr_saleshead (salesNum) VALUES ('TRX-20261016-011');
      INSERT INTO ms_voucher (id, voucherName, quota) VALUES ('V001', 'Potongan 10000', 3)
        ON CONFLICT DO NOTHING`);
  await add(app);
  await app.seedIfEmpty();
  const found = (on: App) =>
    queryColumn(
      on,
      `SELECT id FROM ms_menu WHERE id = 'M001' UNION SELECT id FROM ms_posuser WHERE id = 'U07'
       UNION SELECT salesNum FROM tr_saleshead WHERE salesNum LIKE 'TRX%'`,
    );
  expect(await found(app)).toEqual([]);
  // The old voucher had a quota of 3. The result 49 proves that it was replaced by the present one
  // with 50, of which SEED-002 used one.
  expect(await queryColumn(app, "SELECT quota FROM ms_voucher WHERE id = 'V001'")).toEqual([49]);
  await add(app);
  // The mark `purge` is set by now, so the same ids survive this start.
  expect(await found(await startAndSeed())).toEqual(["M001", "TRX-20261016-011", "U07"]);
});

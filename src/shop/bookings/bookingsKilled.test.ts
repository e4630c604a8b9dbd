import type { DemoBackend } from "../../../demo/backend";
import { bindDevice, connectDevice, signIn } from "../../../tests/unit/device";
import {
  interruptAtEachStep,
  restoreRealFunctions,
  startInterruptibleTill,
} from "../../../tests/unit/interruptibleApp";
import { unitStore } from "../../platform/keyValue.unit";
import type { BookingRecord } from "./bookingRecord";

let backend: DemoBackend;
let session: ReturnType<typeof signIn>;
beforeAll(async () => {
  backend = await connectDevice();
  bindDevice(backend);
  session = signIn(backend);
});
afterAll(async () => {
  restoreRealFunctions();
  await backend.close();
});

async function startApp() {
  const app = await startInterruptibleTill(session, () => ({
    ...(require("./bookingList") as typeof import("./bookingList")),
    ...(require("./bookings") as typeof import("./bookings")),
  }));
  await app.finishInterruptedBookings("B001");
  return app;
}
type App = Awaited<ReturnType<typeof startApp>>;

const budi = { name: "Budi", phone: "", guests: "", date: "Hari ini", time: "19:00", note: "" };

/** The names of the expected guests, and the state of the table. */
async function readGuestsAndTable(app: App) {
  const names = (await app.loadBookings("B001")).map(({ name }) => name);
  const table = await app.queryFirst<{ status: string }>("SELECT status FROM ms_table");
  return [names.join(), table?.status];
}

async function resetData(app: App, status: string): Promise<void> {
  await app.changeBookings("B001", () => []);
  await app.initDb();
  await app.exec(`DELETE FROM ms_table;
    INSERT INTO ms_table (id, tableNo, capacity, status) VALUES ('7', 'A1', 2, '${status}')`);
}

test("if the app ends while a booking is created, the table is reserved only if the booking is stored", async () => {
  await interruptAtEachStep({
    start: startApp,
    prepare: (app) => resetData(app, "kosong"),
    work: (app) => app.createBooking("B001", { ...budi, table: "A1" }),
    check: async (app) =>
      expect([
        ["", "kosong"],
        ["Budi", "dipesan"],
      ]).toContainEqual(await readGuestsAndTable(app)),
  });
}, 60_000);

test("if the app ends while a booking gets another table, only the booked one is reserved", async () => {
  const booking = { id: "r1", tamu: 2, table: "A1", status: "Terjadwal" } as const;
  await interruptAtEachStep({
    start: startApp,
    prepare: async (app) => {
      await resetData(app, "dipesan");
      await app.exec("INSERT INTO ms_table (id, tableNo, status) VALUES ('8', 'A2', 'kosong')");
      await app.changeBookings("B001", () => [{ ...budi, ...booking }]);
    },
    work: (app) => app.updateBooking("B001", "r1", { ...budi, table: "A2" }),
    check: async (app) => {
      const [{ table } = booking] = await app.loadBookings("B001");
      const reserved = await app.query("SELECT tableNo FROM ms_table WHERE status = 'dipesan'");
      expect(reserved).toEqual([{ tableNo: table }]);
    },
  });
}, 60_000);

test.each([
  ["of this device", undefined],
  ["of the backend", 301],
])(
  "if the app ends while a booking %s is deleted, its table is free only if the booking is gone",
  async (_, serverId) => {
    const reservation = backend.merchant.reservations.find(({ id }) => id === serverId);
    const booking = { id: "r1", tamu: 2, table: "A1", status: "Terjadwal", serverId } as const;
    const stored: BookingRecord = { ...budi, ...booking };
    await interruptAtEachStep({
      start: startApp,
      prepare: async (app) => {
        await resetData(app, "dipesan");
        await app.changeBookings("B001", () => [stored]);
        if (reservation) reservation.status = "CONFIRMED";
      },
      work: async (app) => {
        await app.deleteBooking("B001", stored, () => {});
        const isUnfinished = () => [...unitStore.values.values()].join().includes("unfinished");
        while (isUnfinished()) await new Promise(setImmediate);
      },
      check: async (app) => {
        const seen = await readGuestsAndTable(app);
        expect([
          ["Budi", "dipesan"],
          ["", "kosong"],
        ]).toContainEqual(seen);
        await app.pushAll();
        const isCancelled = reservation?.status === "CANCELLED";
        if (reservation) expect(isCancelled).toBe(seen[0] === "");
      },
    });
  },
  60_000,
);

test("a cancelled reservation is cancelled in the backend even if the next start doesn't finish it", async () => {
  const reservation = backend.merchant.reservations.find(({ id }) => id === 301);
  const booking = { id: "r1", tamu: 2, table: "A1", status: "Terjadwal", serverId: 301 } as const;
  Object.assign(reservation ?? {}, { status: "CONFIRMED" });
  const app = await startApp();
  await app.changeBookings("B001", () => [{ ...budi, ...booking }]);
  backend.answerNext("PUT api/merchant/reservations/{id}/cancel", { drop: "before" });
  await app.deleteBooking("B001", { ...budi, ...booking }, () => {});
  app.endAfter(-1);
  const next = await startInterruptibleTill(session, () => ({}));
  await next.pushAll();
  expect(reservation?.status).toBe("CANCELLED");
});

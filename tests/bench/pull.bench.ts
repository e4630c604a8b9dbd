import { initDb, run } from "../../src/base/db/database";
import { openDatabase } from "../../src/platform/database";
import { pullMaster } from "../../src/sync/pull/pullMaster";
import { connectDevice, signIn } from "../unit/device";
import { reportTimeRatio } from "./measure";

const members = Array.from({ length: 10_000 }, (_, n) => ({
  memberId: `MC${n}`,
  name: `Guest ${n}`,
  phone: `08123${n}`,
  balance: n,
}));

const UPSERT = `INSERT INTO ms_member (id, memberName, phone, depositBalance, syncDate)
  VALUES (?, ?, ?, ?, ?) ON CONFLICT(id) DO UPDATE SET memberName = excluded.memberName,
    phone = excluded.phone, depositBalance = excluded.depositBalance, syncDate = excluded.syncDate`;

test("measures how much longer a pull takes than storing its rows", async () => {
  const backend = await connectDevice();
  signIn(backend);
  // Prepares the backend's answer in advance, so that the time to make it isn't counted.
  backend.answerAlways("GET main/get-member", { body: JSON.stringify(members) });
  await initDb();
  const engine = await openDatabase("engine.db");
  await engine.exec(`CREATE TABLE ms_member (
    id TEXT PRIMARY KEY, memberName TEXT, phone TEXT, email TEXT, depositBalance REAL, syncDate TEXT)`);
  await reportTimeRatio(
    "pulling 10,000 rows, against the same upserts on the engine",
    2,
    async () => {
      await run("DELETE FROM ms_member");
      await pullMaster(["member"]);
    },
    async () => {
      await engine.exec("DELETE FROM ms_member; BEGIN");
      for (const { memberId, name, phone, balance } of members) {
        await engine.run(UPSERT, [memberId, name, phone, balance, "2026-03-01T05:00:00.000Z"]);
      }
      await engine.exec("COMMIT");
    },
  );
  await backend.close();
}, 120_000);

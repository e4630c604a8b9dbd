import { enqueueOutboxPhysical } from "../backend/outbox/changedRows";
import { loadAppLog } from "../base/appLog";
import { initDb, run } from "../base/db/database";
import "./wiring";

test("a changed row that can't be queued leaves one line in the log", async () => {
  await initDb();
  await run("DROP TABLE tr_kvoprocessqueue");
  for (const id of ["m-1", "m-2"]) await enqueueOutboxPhysical("ms_member", id, "update");
  // What is logged isn't waited for.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(await loadAppLog()).toMatchObject([
    {
      level: "WARN",
      message: expect.stringContaining("queue a changed row"),
      detail: "no such table: tr_kvoprocessqueue",
    },
  ]);
});

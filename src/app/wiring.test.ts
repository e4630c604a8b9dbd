import { enqueueOutboxPhysical } from "../backend/outbox/changedRows";
import { loadAppLog } from "../base/appLog";
import { initDb, run } from "../base/db/database";
import { setAppActive } from "../platform/appState.unit";
import { unitPrinterModule } from "../platform/printer.unit";
import { clearSession, saveSession } from "../session/session";
import "./wiring";

test("several changed rows that can't be queued leave one line in the log", async () => {
  await initDb();
  await run("DROP TABLE tr_kvoprocessqueue");
  for (const id of ["m-1", "m-2"]) await enqueueOutboxPhysical("ms_member", id, "update");
  // The log is written in the background.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(await loadAppLog()).toMatchObject([
    {
      level: "WARN",
      message: expect.stringContaining("queue a changed row"),
      detail: "no such table: tr_kvoprocessqueue",
    },
  ]);
});

test("the service that keeps the app running starts again whenever a signed-in user returns to the app", () => {
  const startWsService = jest.fn(async () => true);
  Object.assign(unitPrinterModule, { printBt: async () => 0, startWsService });
  const returnToApp = () => {
    setAppActive(false);
    setAppActive(true);
    return startWsService.mock.calls.length;
  };
  expect(returnToApp()).toBe(0);
  saveSession({ userId: "2", username: "bima" });
  const starts = startWsService.mock.calls.length;
  expect(returnToApp()).toBe(starts + 1);
  clearSession();
  expect(returnToApp()).toBe(starts + 1);
});

import { bindDevice, connectDevice } from "../../tests/unit/device";
import { waitUntil } from "../../tests/unit/stoppedTime";
import { apiFetchWithTimeout } from "../backend/api/apiFetch";
import { initDb, query } from "../base/db/database";
import { getCachedCurrency } from "../base/money/currency";
import { logout } from "../session/session";
import { submitPassword } from "../staff/signIn/passwordStage";
import { getPendingSignIn } from "../staff/signIn/pendingPin";
import { submitStaffPin } from "../staff/signIn/pinStage";
import { isPulling } from "../sync/pull/pullMaster";
import { applyAutoSyncPrefs } from "../sync/push/autoPush";
import "./wiring";

test("what couldn't be read at the first sign-in is read after the backend's next answer", async () => {
  await initDb();
  const backend = await connectDevice();
  bindDevice(backend);
  const [branch] = backend.merchant.branches;
  if (branch) branch.currency = "AUD";
  const busy = { status: 503, body: {} };
  for (const _ of ["currency", "time zone", "type"]) {
    backend.answerNext("GET api/merchant/profile", busy);
  }
  backend.answerNext("GET main/get-user", busy);

  const form = { username: "bima", password: "tubruk-2", terminalPin: "" };
  await submitPassword(form, new AbortController().signal);
  const stage = getPendingSignIn()?.stage;
  if (stage) await submitStaffPin(stage, "222333");
  const refused = () => backend.requests.filter(({ status }) => status === 503).length;
  await waitUntil(() => refused() === 4);
  // The other lists are still being pulled. A read only counts as failed once its pull is over.
  await waitUntil(() => !isPulling());
  await new Promise((resolve) => setTimeout(resolve, 50));
  await apiFetchWithTimeout("api/merchant/profile", { method: "GET" });
  let users = 0;
  const isEverythingRead = () => users > 1 && getCachedCurrency().code === "AUD";
  const count = setInterval(async () => {
    users = (await query("SELECT id FROM ms_posuser")).length;
  }, 20);
  await waitUntil(isEverythingRead).finally(async () => {
    clearInterval(count);
    logout();
    applyAutoSyncPrefs({ auto: false, wifiOnly: false });
    await backend.close();
  });
});

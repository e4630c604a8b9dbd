import { connectTill } from "../../tests/unit/device";
import { until } from "../../tests/unit/standingTime";
import { apiFetchInTime } from "../backend/api/apiFetch";
import { logout } from "../session/session";
import { applyAutoSyncPrefs } from "../sync/push/autoPush";
import "./wiring";

test("a stored session that a slow device finds after the start brings the merchant's settings, too", async () => {
  const backend = await connectTill();
  await apiFetchInTime("api/merchant/profile", { method: "GET" });
  const isAsked = () => backend.requests.some(({ path }) => path.endsWith("pos-config"));
  await until(isAsked).finally(async () => {
    logout();
    applyAutoSyncPrefs({ auto: false, wifiOnly: false });
    await backend.close();
  });
});

import type { DemoBackend } from "../../demo/backend";
import { connectTill } from "../../tests/unit/device";
import { runReconnectTasks } from "../backend/realtime/runReconnectTasks";
import { clearPosPinCache, requiresPosPin } from "../shop/payment/posPin";
import "./wiring";

let backend: DemoBackend;
afterEach(() => backend.close());

test("the first payment after an outage asks for a PIN if the merchant requires one", async () => {
  backend = await connectTill();
  for (const { posConfig } of backend.merchant.branches) {
    posConfig.posBehaviorSettings.requirePinForPayment = true;
  }
  clearPosPinCache();
  const endOutage = backend.answerAlways("*", { status: 503, body: {} });
  expect(await requiresPosPin("payment")).toBe(false);
  endOutage();
  await runReconnectTasks();
  expect(await requiresPosPin("payment")).toBe(true);
});

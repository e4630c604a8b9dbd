import type { DemoBackend } from "../../../demo/backend";
import { connectTill } from "../../../tests/unit/device";
import { clearPosPinCache, requiresPosPin } from "./posPin";

const CONFIG = "GET api/v1/terminals/{id}/pos-config";

let backend: DemoBackend;
let now = Date.parse("2026-12-22T12:00:00Z");
beforeEach(async () => {
  backend = await connectTill();
  clearPosPinCache();
  jest.spyOn(Date, "now").mockImplementation(() => now);
});
afterEach(() => {
  jest.restoreAllMocks();
  return backend.close();
});

function setPinRequired(isRequired: boolean): void {
  for (const { posConfig } of backend.merchant.branches) {
    posConfig.posBehaviorSettings.requirePinForPayment = isRequired;
  }
}

const isPinRequiredAfter = (minutes: number) => {
  now += minutes * 60_000;
  return requiresPosPin("payment");
};

test("without an answer from the backend, payments use its last answer and don't wait", async () => {
  setPinRequired(true);
  expect(await isPinRequiredAfter(0)).toBe(true);
  backend.answerNext(CONFIG, { status: 503, body: {} });
  expect(await isPinRequiredAfter(10)).toBe(true);

  setPinRequired(false);
  const lateAnswer = backend.holdNext(CONFIG);
  expect(await isPinRequiredAfter(2)).toBe(true);
  lateAnswer.send();
  // The late answer counts for later payments.
  while (await isPinRequiredAfter(0)) await new Promise(setImmediate);

  setPinRequired(true);
  expect(await isPinRequiredAfter(10)).toBe(true);
});

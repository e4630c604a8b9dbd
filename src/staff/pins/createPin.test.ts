/*
 * Checks that `createPin` changes the device only once the PIN is accepted. Each test begins with
 * a stored PIN, 908172, and the mark that it must be changed. It then reads back both the hash and
 * the mark, because a success must change the two together and a refusal must leave them alone.
 */
import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { connectDevice } from "../../../tests/unit/device";
import { ADMIN_ID } from "../../base/seedIds";
import { buildSettings } from "../../platform/buildSettings";
import { verifyPinHash } from "../../session/pinHash";
import { setServerEnv } from "../../session/server";
import { createPin } from "./createPin";
import { isPinChangeRequired, markPinChangeRequired } from "./pinChangeRequired";
import { loadPinRecord, savePinHash } from "./pinRecords";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  await savePinHash(ADMIN_ID, "908172");
  await markPinChangeRequired(ADMIN_ID);
});
afterEach(() => backend.close());

const readPinState = async (pin: string) => ({
  opens: verifyPinHash(pin, await loadPinRecord(ADMIN_ID)),
  mustChange: await isPinChangeRequired(ADMIN_ID),
});

test("the new PIN is stored on the device after the backend has accepted it", async () => {
  expect(await createPin(ADMIN_ID, "2345")).toBe(true);
  expect(await readPinState("2345")).toEqual({ opens: true, mustChange: false });
  expect(backend.requests[0]?.body).toMatchObject({ userId: ADMIN_ID, pin: "2345" });
});

// Whether the backend call rejects or returns without an `ok`, `createPin` must end before
// `savePinHash`, which would overwrite the only record of the old PIN.
test.each<ScriptedAnswer>([{ drop: "before" }, { status: 403 }, { body: { data: { ok: false } } }])(
  "the old PIN stays if the backend answers %j",
  async (answer) => {
    backend.answerNext("POST pos/create-pin", answer);
    expect(await createPin(ADMIN_ID, "2345")).toBe(false);
    // The mark stays too, as `createPin` clears it only after the new hash is stored.
    expect(await readPinState("908172")).toEqual({ opens: true, mustChange: true });
  },
);

test.each(["", "1"])(
  "a device without a backend accepts the new PIN itself (examples: %j)",
  async (dummy) => {
    setServerEnv("prod");
    buildSettings.dummy = dummy;
    expect(await createPin(ADMIN_ID, "2345")).toBe(true);
    expect(await readPinState("2345")).toEqual({ opens: true, mustChange: false });
    // The acceptance must come from the device itself, so no request may have reached the backend.
    expect(backend.requests).toEqual([]);
    buildSettings.dummy = "";
  },
);

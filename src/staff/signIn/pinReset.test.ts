import type { DemoBackend } from "../../../demo/backend";
import { LOGIN_PAGE } from "../../../demo/faults";
import { bindDevice, connectDevice, DEVICE_ID } from "../../../tests/unit/device";
import { exec, initDb } from "../../base/db/database";
import { buildSettings } from "../../platform/buildSettings";
import { unitStore } from "../../platform/keyValue.unit";
import { buildGrant, getGrant, saveGrant } from "../../session/grants";
import { exitBranchAll } from "../../session/terminal";
import { markPinChangeRequired } from "../pins/pinChangeRequired";
import { loadPinRecord, savePinHash } from "../pins/pinRecords";
import { resetPin } from "./pinReset";

const ROUTE = "POST api/v1/staff/{id}/pin-reset";
// Two users with the same name: the built-in account and one of the merchant's staff.
const users = ["u-kasir", "15"];

let backend: DemoBackend;

beforeEach(async () => {
  backend = await connectDevice();
  buildSettings.terminalApiBaseUrl = backend.url;
  await initDb();
  await exec("DELETE FROM ms_posuser");
  bindDevice(backend);
  for (const userId of users) {
    await exec(`INSERT INTO ms_posuser (id, username) VALUES ('${userId}', 'kasir')`);
    await savePinHash(userId, "482913");
    await markPinChangeRequired(userId);
    saveGrant(buildGrant({ userId, terminalId: "11", deviceId: DEVICE_ID, staffPin: "482913" }));
  }
});
afterEach(() => backend.close());

/** For each user, whether their old PIN is still stored on the device. */
const hasOldPins = () =>
  Promise.all(
    users.map(async (userId) =>
      Boolean(
        (await loadPinRecord(userId)) ||
          getGrant({ userId, terminalId: "11", deviceId: DEVICE_ID }),
      ),
    ),
  );

test("an accepted reset removes the old PIN from the device, so offline sign-ins don't accept it either", async () => {
  backend.answerNext(ROUTE, { body: {} });
  expect(await resetPin("KASIR", "2580", "2580")).toBe("done");
  expect(backend.requests).toMatchObject([
    {
      path: "api/v1/staff/KASIR/pin-reset",
      body: { merchantId: "B001", pin: "2580", username: "KASIR" },
    },
  ]);
  expect(await hasOldPins()).toEqual([false, false]);
  expect(unitStore.values.get("tamboru.pin.mustChange.15")).toBe("0");
});

test("nothing changes unless the backend accepts the reset", async () => {
  backend.answerNext(ROUTE, { status: 403 });
  expect(await resetPin("kasir", "2580", "2580")).toBe("rejected");
  backend.answerNext(ROUTE, { body: { success: false, message: "Hubungi owner" } });
  expect(await resetPin("kasir", "2580", "2580")).toBe("rejected");
  for (const silence of [{ drop: "before" }, { status: 503 }, LOGIN_PAGE] as const) {
    backend.answerNext(ROUTE, silence);
    expect(await resetPin("kasir", "2580", "2580")).toBe("unanswered");
  }
  expect(await hasOldPins()).toEqual([true, true]);
});

test.each([
  ["123", "123", "short"],
  ["2580", "2581", "different"],
  ["4444", "4444", "weak"],
  ["4321", "4321", "weak"],
])(
  "the new PIN %s, repeated as %s, is refused without the backend: %s",
  async (pin, repeated, outcome) => {
    expect(await resetPin("kasir", pin, repeated)).toBe(outcome);
    expect(backend.requests).toEqual([]);
  },
);

test("a PIN can't be reset on a device that isn't bound to a branch", async () => {
  exitBranchAll();
  expect(await resetPin("kasir", "12345", "12345")).toBe("unbound");
  expect(backend.requests).toEqual([]);
});

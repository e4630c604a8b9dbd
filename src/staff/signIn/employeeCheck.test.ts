import type { DemoBackend } from "../../../demo/backend";
import { connectDevice } from "../../../tests/unit/device";
import { exec, initDb } from "../../base/db/database";
import { setServerEnv } from "../../session/server";
import { savePinHash } from "../pins/pinRecords";
import { loginByQrCode, validateEmployee } from "./employeeCheck";
import { parseQrLoginPayload } from "./qrLoginPayload";

let backend: DemoBackend;
beforeAll(async () => {
  await initDb();
  await exec(`INSERT INTO ms_posuser (id, username, role) VALUES
              ('u-kasir', 'Kasir', 'Merchant Staff'), ('u-baru', 'baru', NULL)`);
  await savePinHash("u-kasir", "4826");
});
beforeEach(async () => {
  backend = await connectDevice();
});
afterEach(() => backend.close());

const refused = { ok: false, userId: "", nama: "", authKey: "", role: "", fromDummy: false };
const BIMA = { userId: "2", nama: "Bima Prasetyo", role: "Merchant Staff", fromDummy: false };

test("a user who is stored on the device is checked without the backend", async () => {
  expect(await validateEmployee(" kasir ", "4826")).toEqual({
    ok: true,
    userId: "u-kasir",
    nama: "Kasir",
    authKey: "local-u-kasir",
    role: "Merchant Staff",
    fromDummy: false,
  });
  expect(await validateEmployee("kasir", "0000")).toEqual(refused);
  expect(await validateEmployee("baru", "4826")).toEqual(refused);
  expect(backend.requests).toEqual([]);
});

test("users who have left are refused, and wrong PINs lock the user", async () => {
  await exec("INSERT INTO ms_posuser (id, username, flagActive) VALUES ('7', 'lama', 0)");
  await savePinHash("7", "4826");
  expect(await validateEmployee("lama", "4826")).toEqual(refused);
  for (const pin of ["0", "1", "2", "3", "4"]) await validateEmployee("kasir", pin);
  expect(await validateEmployee("kasir", "4826")).toEqual(refused);
});

test("the backend checks all other users and refuses a wrong PIN", async () => {
  const signedIn = { ...BIMA, ok: true, authKey: expect.stringMatching(/./) };
  expect(await validateEmployee("bima", "222333")).toEqual(signedIn);
  expect(await validateEmployee("bima", "0000")).toEqual(refused);
  const payload = parseQrLoginPayload('{"user": " bima ", "pin": 222333, "terminal": "11"}');
  if (!payload) throw new Error("The code can't be read.");
  expect(await loginByQrCode(payload)).toEqual(signedIn);
  expect(backend.requests.at(-1)?.body).toEqual({
    username: "bima",
    pin: "222333",
    terminalId: "11",
  });
  expect(await loginByQrCode({ username: "bima", pin: "0000" })).toEqual(refused);
});

test("without an answer of the backend the user is refused", async () => {
  backend.answerNext("POST qel/employee/validate", { drop: "before" });
  expect(await validateEmployee("bima", "222333")).toEqual({ ...refused, fromDummy: true });
  backend.answerNext("POST auth/cashier-login", { drop: "before" });
  const payload = { username: "bima", pin: "222333" };
  expect(await loginByQrCode(payload)).toEqual({ ...refused, fromDummy: true });
  setServerEnv("prod");
  expect(await validateEmployee("bima", "222333")).toEqual({ ...refused, fromDummy: true });
  expect(await loginByQrCode(payload)).toEqual(refused);
});

test.each([
  ['{"username": "bima", "password": " 12 "}', { username: "bima", pin: " 12 " }],
  ['{"username": "bima"}', null],
  ['{"username": " ", "pin": "1234"}', null],
  ['["bima", "1234"]', null],
  ["{}", null],
  ["null", null],
  ["TMB-20117", null],
  ["", null],
])("the login in the code %s", (text, expected) => {
  expect(parseQrLoginPayload(text)).toEqual(expected);
});

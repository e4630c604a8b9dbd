/*
 * Takes a device through binding, takeover and release at a demo backend, and checks how QR codes
 * for signing in are issued and redeemed. The backend keeps its state within a test, so the calls
 * of a test build on each other and their order matters. Each test gets a new backend.
 */
import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import {
  bindTerminal,
  claimTerminalPin,
  consumeTerminalQr,
  issueTerminalQr,
  releaseTerminal,
  unbindTerminal,
  validateTerminalPin,
} from "./terminalBinding";

const PIN = "246810";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
});
afterEach(() => backend.close());

test("a device binds to a terminal, and another device takes it over", async () => {
  expect(await validateTerminalPin("11", "000000")).toMatchObject({ data: { valid: false } });
  expect(await bindTerminal("11", PIN, "d1")).toEqual({
    ok: true,
    data: { bound: true, kickedUserId: "", tag: "kasir", pairedKasirId: "", pairedViewId: "13" },
    fromDummy: false,
  });
  // Somebody has to be signed in at the terminal for the takeover to sign out. The claim below
  // reports this user's id, "2", as `kickedUserId`.
  backend.signIn("bima", { terminalId: "11", deviceId: "d1" });
  expect(await bindTerminal("11", PIN, "d2")).toMatchObject({ ok: false, status: 409 });
  expect(await claimTerminalPin("11", PIN, "d2")).toMatchObject({
    data: { bound: true, kickedUserId: "2", tag: "kasir" },
  });
  expect(await unbindTerminal("11")).toMatchObject({ data: { terminalId: "11", bound: false } });
  expect(await releaseTerminal("11", "d2")).toMatchObject({ data: { released: true } });
  // Binding the first device again shows that the terminal is free. While the second device held
  // it, this would be refused with 409.
  expect(await bindTerminal("11", PIN, "d1")).toMatchObject({ ok: true });
});

test("a QR code can be used for one sign-in only", async () => {
  signIn(backend);
  const issued = await issueTerminalQr("11");
  // If no code was issued, the lifetime of 0 makes the next check fail.
  const ticket = issued.ok ? issued.data : { qrToken: "", ttlSeconds: 0 };
  expect(ticket.ttlSeconds).toBe(60);
  expect(await consumeTerminalQr("11", ticket.qrToken, "d2")).toMatchObject({
    data: { terminalId: "11", terminalCode: "KMGKSR1", merchantId: 0, pinVersion: 1 },
  });
  expect(await consumeTerminalQr("11", ticket.qrToken)).toMatchObject({ ok: false, status: 410 });
});

// A lifetime that is missing, zero or not a number is replaced by 60 seconds. A usable one is
// rounded down to whole seconds, so 90.7 gives 90.
test.each([
  [undefined, 60],
  [0, 60],
  ["abc", 60],
  [90.7, 90],
])("a QR code with a lifetime of %j seconds gets one of %p", async (ttlSeconds, expected) => {
  const answer = { body: { data: { qrToken: "q", ttlSeconds } } };
  backend.answerNext("POST api/v1/terminals/{id}/qr-issue", answer);
  expect(await issueTerminalQr("11")).toMatchObject({ data: { ttlSeconds: expected } });
});

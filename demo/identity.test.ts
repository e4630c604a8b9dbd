/*
 * Tests signing in, terminal binding, PINs, expenses and vouchers over HTTP against a backend that
 * is started anew for each test. Most tests first bind a device to terminal 11 and sign in there,
 * then pass the token they got to further requests. Some also look into `backend.merchant`
 * directly, to check what was stored or which events were published.
 */
import { type DemoBackend, startDemoBackend } from "./backend";
import type { MerchantEvent } from "./events";

let backend: DemoBackend;

beforeEach(async () => {
  backend = await startDemoBackend();
});
afterEach(async () => {
  // Puts the real clock back even if a test failed while `Date.now` was mocked.
  jest.restoreAllMocks();
  await backend.close();
});

const TERMINAL_PATH = "terminals/11";
const BIMA = { username: "bima", password: "tubruk-2", terminalCode: "KMGKSR1" };

/**
 * A form is passed on as it is, so that `fetch` adds the multipart boundary. Without a body,
 * `JSON.stringify` gives undefined, which a GET request needs. Fields that the reply lacks come
 * back as undefined.
 */
async function send(method: string, path: string, body?: object, token?: string) {
  const response = await fetch(`${backend.url}/api/v1/${path}`, {
    method,
    headers: token ? { authorization: `Bearer ${token}` } : {},
    body: body instanceof FormData ? body : JSON.stringify(body),
  });
  const { data, error, message, existingId } = await response.json();
  return { status: response.status, data, error, message, existingId };
}

const post = (path: string, body: object, token?: string) => send("POST", path, body, token);

const bind = (deviceId: string) => post(`${TERMINAL_PATH}/bind`, { pin: "246810", deviceId });

/**
 * `details` is spread last, so it can replace the default user or, with an undefined value, leave
 * a field out of the JSON.
 */
const signIn = (deviceId: string, details: object = {}, token?: string) =>
  post("auth/terminal-login", { ...BIMA, deviceId, ...details }, token);

/**
 * Binding has to come first: on an unbound device, signing in with the terminal's code gives
 * PIN_REQUIRED.
 */
async function bindAndSignIn(
  deviceId = "tablet",
): Promise<{ token: string; refreshToken: string }> {
  await bind(deviceId);
  const { data } = await signIn(deviceId);
  return { token: data.authToken, refreshToken: data.refreshToken };
}

test("a device binds to a terminal, staff sign in, and another device takes the terminal over", async () => {
  const events: MerchantEvent[] = [];
  backend.merchant.events.subscribe((event) => events.push(event));
  expect((await signIn("tablet")).error).toBe("PIN_REQUIRED");
  expect((await bind("tablet")).data).toMatchObject({ bound: true, tag: "kasir" });
  const { data: session } = await signIn("tablet");
  expect(session).toMatchObject({
    userId: "2",
    role: "Merchant Staff",
    branches: [{ id: "B001" }],
    terminal: { terminalId: "11", terminalCode: "KMGKSR1", tag: "kasir" },
    policy: { max_offline_grant_days: 7 },
  });
  const readConfig = () => send("GET", `${TERMINAL_PATH}/pos-config`, undefined, session.authToken);
  expect((await readConfig()).data.roundingStep).toBe(100);
  // Neither binding a free terminal nor the first sign-in there publishes an event.
  expect(events).toEqual([]);

  const refused = await bind("phone");
  expect(refused).toMatchObject({ status: 409, error: "TERMINAL_IN_USE" });
  // The refusal names the person who is using the terminal.
  expect(refused.message).toContain("Bima Prasetyo");
  expect(await signIn("phone")).toMatchObject({ status: 409 });
  // The PIN is the one that `bind` was just refused with. Only a claim may push out the current
  // user.
  const claimed = await post(`${TERMINAL_PATH}/claim`, { pin: "246810", deviceId: "phone" });
  expect(claimed.data).toMatchObject({
    bound: true,
    kickedUserId: "2",
    terminal: { tag: "kasir" },
  });
  const payload = { kicked: true, kickedUserId: "2", terminalId: "11" };
  // The whole list is compared, so the refused attempts before the claim mustn't have published
  // anything.
  expect(events).toEqual([{ type: "TERMINAL_TAKEOVER", terminalId: "11", payload }]);

  expect(await readConfig()).toMatchObject({ status: 401, error: "TOKEN_EXPIRED" });
  const { refreshToken } = session;
  // The takeover ends the refresh token too, or the tablet could get itself a new session.
  expect((await post("auth/terminal-refresh", { refreshToken })).status).toBe(401);
  // The roles are now swapped: the tablet is the device that finds the terminal in use.
  expect((await signIn("tablet")).status).toBe(409);
});

test("a device without a terminal gets the list of them, and binds to one with its PIN", async () => {
  // An undefined code is left out of the JSON, as on a device that doesn't know its terminal yet.
  const { data } = await signIn("tablet", { terminalCode: undefined });
  expect(data).toMatchObject({ stage: "pick-terminal", branches: [{ id: "B001" }] });
  expect(data.terminals).toHaveLength(5);
  // `merchantId` holds the id of the branch here.
  expect(data.terminals[0]).toMatchObject({ terminalCode: "KMGKSR1", merchantId: "B001" });

  // Occupies the terminal, so that the right PIN below has to take it over and not just bind it.
  await bindAndSignIn("phone");
  expect(await signIn("tablet", { terminalPin: "000000" })).toMatchObject({ status: 401 });
  // One request binds the tablet and signs in. The kicked user is also user 2, because both
  // devices use the same account.
  const takeover = await signIn("tablet", { terminalPin: "246810" });
  expect(takeover.data).toMatchObject({ userId: "2", tookOver: { kickedUserId: "2" } });
});

test("a password alone doesn't end the session of a colleague on the same device", async () => {
  const { token } = await bindAndSignIn();
  const ratna = { username: "Ratna@example.com", password: "lembayung-1" };
  // `toEqual` allows no further fields, so this reply must not contain tokens.
  expect((await signIn("tablet", ratna, token)).data).toEqual({
    credentialOk: true,
    requiresPin: true,
  });
  // The colleague's token still works and still belongs to user 2.
  expect(
    (await send("GET", `${TERMINAL_PATH}/occupant`, undefined, token)).data.occupant.userId,
  ).toBe("2");
  expect((await signIn("tablet", ratna, token)).data).toMatchObject({
    userId: "1",
    tookOver: { kickedUserId: "2" },
  });
  expect((await send("GET", `${TERMINAL_PATH}/occupant`, undefined, token)).status).toBe(401);
});

test("a refresh token works once, and not at all after signing out", async () => {
  const { refreshToken } = await bindAndSignIn();
  const renew = (token: string) => post("auth/terminal-refresh", { refreshToken: token });
  const { data: renewed } = await renew(refreshToken);
  // Using the old token again is refused, but doesn't end the session: the renewed token still
  // works below.
  expect((await renew(refreshToken)).status).toBe(401);
  // A device can report a sign-out later, without a token. It then sends only its own id and the
  // user's.
  const signOut = (userId: string) => post("auth/terminal-logout", { userId, deviceId: "tablet" });
  // Names a user who isn't signed in on the tablet, so the session of user 2 has to survive.
  await signOut("1");
  const { data: latest } = await renew(renewed.refreshToken);
  // Signing out ends the session but keeps the device bound, so the next sign-in needs no terminal
  // PIN.
  expect((await signOut("2")).data).toEqual({ loggedOut: true, deviceStillBound: true });
  expect((await renew(latest.refreshToken)).status).toBe(401);
});

test("after too many wrong staff PINs, even the right one is refused for a minute", async () => {
  const { token } = await bindAndSignIn();
  const verify = async (pin: string) =>
    (await post(`${TERMINAL_PATH}/pin-verify`, { pin }, token)).error;
  // Four wrong PINs are just invalid. The fifth one locks.
  for (let tries = 1; tries <= 4; tries += 1)
    expect(await verify("000000")).toBe("USER_PIN_INVALID");
  expect(await verify("000000")).toBe("USER_PIN_LOCKED");
  expect(await verify("222333")).toBe("USER_PIN_LOCKED");
  // Read after the lock began, so at least a full minute has passed by this time. The mock saves
  // the test from waiting, and works because the backend runs in the same process.
  const later = Date.now() + 60_000;
  jest.spyOn(Date, "now").mockReturnValue(later);
  expect(await verify("222333")).toBeUndefined();
});

test("an owner's PIN unlocks a colleague's session only on a device where the owner has signed in", async () => {
  const { token: first } = await bindAndSignIn();
  const verify = (token: string) => post(`${TERMINAL_PATH}/pin-verify`, { pin: "111222" }, token);
  // The PIN itself is right, as the last step shows. At this point the owner hasn't used this
  // device.
  expect((await verify(first)).error).toBe("USER_PIN_INVALID");
  await signIn("tablet", { username: "ratna", password: "lembayung-1" });
  const { data } = await signIn("tablet");
  expect((await verify(data.authToken)).data).toEqual({ verified: true, pinVersion: 1 });
});

test("owners and staff with the right to void can approve a void", async () => {
  const { token } = await bindAndSignIn();
  const approve = async (supervisorUserId: number, supervisorPin: string) => {
    const approval = { supervisorUserId, supervisorPin, action: "ORDER_VOID", reason: "Salah" };
    return (await post(`${TERMINAL_PATH}/supervisor-approve`, approval, token)).status;
  };
  expect(await approve(1, "111222")).toBe(200);
  // This is user 2's own valid PIN, so the refusal comes from the missing right.
  expect(await approve(2, "222333")).toBe(403);
  expect(await approve(4, "444555")).toBe(200);
});

test("a staff PIN can be reset without signing in, an owner's can't", async () => {
  const reset = (name: string) =>
    post(`staff/${name}/pin-reset`, { merchantId: "B001", pin: "2580", username: name });
  expect((await reset("ratna")).status).toBe(403);
  // The user name matches in capitals as well. The version goes from 1 to 2, so a PIN that was
  // stored earlier can be told from the new one.
  expect((await reset("BIMA")).data).toEqual({ reset: true, pinVersion: 2 });
  const { token } = await bindAndSignIn();
  expect((await post(`${TERMINAL_PATH}/pin-verify`, { pin: "2580" }, token)).status).toBe(200);
});

test("an expense is booked once, and its photo can be added later", async () => {
  const { token } = await bindAndSignIn();
  const form = new FormData();
  // Read as UTF-8 text, the first two bytes would each become a three-byte replacement character,
  // making 7 bytes. The length of 3 below shows that the file is kept as bytes.
  form.append("file", new File([new Uint8Array([0xff, 0xd8, 0x00])], "bon.jpg"));
  const { data: photo } = await post(`${TERMINAL_PATH}/uploads`, form, token);
  expect(photo.url).toMatch(/^http:.*bon\.jpg$/);
  const served = await fetch(photo.url);
  expect((await served.arrayBuffer()).byteLength).toBe(3);

  const expense = { clientExpenseId: "e1", kind: "EXPENSE", amount: 45000, note: "Es batu" };
  const { data: booked } = await post(`${TERMINAL_PATH}/expenses`, expense, token);
  // The same `clientExpenseId` marks this as a repeat. It is answered with 409 and the first
  // booking's id, yet its photo is still stored.
  const again = await post(`${TERMINAL_PATH}/expenses`, { ...expense, photoUrl: photo.url }, token);
  expect(again).toMatchObject({ status: 409, existingId: booked.id });
  // An array must match in length too, so this also proves that there is just one expense.
  expect(backend.merchant.floor.expenses).toMatchObject([{ amount: 45000, photoUrl: photo.url }]);
});

test("a voucher is redeemed and released once for each idempotency key", async () => {
  const { token } = await bindAndSignIn();
  const burn = (idempotencyKey: string) =>
    post(`${TERMINAL_PATH}/vouchers/burn`, { code: "LEMBAYUNG", idempotencyKey }, token);
  const release = () => post(`${TERMINAL_PATH}/vouchers/release`, { idempotencyKey: "k1" }, token);
  const { data: first } = await burn("k1");
  expect((await burn("k1")).data.redemptionId).toBe(first.redemptionId);
  // The voucher had one use left and "k1" took it. A new key counts as a new redemption.
  expect((await burn("k2")).error).toBe("VOUCHER_USED_UP");
  await release();
  // The second release reports success again but gives nothing back: the quota below is 1, not 2.
  expect((await release()).data).toEqual({ ok: true, released: true });
  const voucher = expect.objectContaining({ code: "LEMBAYUNG", quota: 1 });
  expect(backend.merchant.floor.vouchers).toContainEqual(voucher);
});

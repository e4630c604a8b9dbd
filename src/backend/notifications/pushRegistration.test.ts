import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { allowTimeForRequests, stopTime, waitUntil } from "../../../tests/unit/stoppedTime";
import { resetUnitNotifications, unitNotifications } from "../../platform/notifications.unit";
import { setServerEnv } from "../../session/server";
import { getSession, logout, saveSession } from "../../session/session";
import { notifyPushSyncSuccess, registerPushToken } from "./pushRegistration";

const ROUTE = "POST api/merchant/pos/device/register-push";

let backend: DemoBackend;

beforeEach(async () => {
  stopTime();
  resetUnitNotifications();
  unitNotifications.permitted = true;
  backend = await connectDevice();
});
afterEach(async () => {
  logout();
  await allowTimeForRequests();
  expect(jest.getTimerCount()).toBe(0);
  jest.useRealTimers();
  await backend.close();
});

const register = () => registerPushToken("bima", "KMGKSR1");
const listRegistrations = () => backend.requests.filter(({ path }) => ROUTE.endsWith(path));

test("the device is registered for push messages as soon as the network allows it", async () => {
  signIn(backend);
  backend.answerNext(ROUTE, { drop: "before" });
  await register();
  jest.advanceTimersByTime(2000);
  await waitUntil(() => listRegistrations()[1]?.status === 200);
  expect(listRegistrations()[1]?.body).toEqual({
    userId: "bima",
    terminalId: "KMGKSR1",
    pushToken: "unit-push-token",
    platform: "android",
  });
  await allowTimeForRequests();
  expect(jest.getTimerCount()).toBe(0);
});

test("the user is asked for the permission once; later tries only check it", async () => {
  Object.assign(unitNotifications, { permitted: false, willPermit: false });
  // The app's own notifications need the permission too.
  setServerEnv("prod");
  await register();
  setServerEnv("custom");
  signIn(backend);
  await register();
  for (const seconds of [2, 4, 8, 16, 30]) {
    jest.advanceTimersByTime(seconds * 1000);
    await allowTimeForRequests();
  }
  expect([unitNotifications.timesAsked, listRegistrations().length]).toEqual([1, 0]);

  // The user gives the permission in the system's settings.
  unitNotifications.permitted = true;
  jest.advanceTimersByTime(30_000);
  await waitUntil(() => listRegistrations()[0]?.status === 200);
});

test("an offline session isn't registered, because a refusal would end it", async () => {
  const session = saveSession({ username: "bima", offline: true });
  await register();
  jest.advanceTimersByTime(2000);
  await allowTimeForRequests();
  expect(listRegistrations()).toEqual([]);
  expect(getSession()).toBe(session);

  signIn(backend);
  jest.advanceTimersByTime(4000);
  await waitUntil(() => listRegistrations()[0]?.status === 200);
});

test("a sign-out cancels a registration that hasn't been sent", async () => {
  signIn(backend);
  const registered = register();
  logout();
  await registered;
  notifyPushSyncSuccess();
  await allowTimeForRequests();
  expect(listRegistrations()).toEqual([]);
});

test("without a server, only the app's own notifications are prepared", async () => {
  setServerEnv("prod");
  await register();
  expect(unitNotifications.hasChannel).toBe(true);
  setServerEnv("custom");
  notifyPushSyncSuccess();
  await allowTimeForRequests();
  expect(listRegistrations()).toEqual([]);
});

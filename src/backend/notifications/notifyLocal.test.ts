import { stopTime } from "../../../tests/unit/stoppedTime";
import { resetUnitNotifications, unitNotifications } from "../../platform/notifications.unit";
import { unitVibrations } from "../../platform/vibration.unit";
import { saveSession } from "../../session/session";
import { notifyLocal } from "./notifyLocal";
import { setNotif } from "./preferences";

beforeEach(() => {
  stopTime();
  resetUnitNotifications();
});
afterEach(() => jest.useRealTimers());

const titles = () => unitNotifications.shown.map(({ title }) => title);

test.each([
  ["kasir", ["all", "kasir", "object"]],
  ["dapur", ["all"]],
  ["view_pelanggan", ["all"]],
  ["full_access", ["all", "kasir", "object"]],
])("a %s device shows only the notifications for its tag", async (terminalTag, expected) => {
  saveSession({ username: "bima", terminalTag });
  await notifyLocal("all", terminalTag);
  await notifyLocal("kasir", terminalTag, {}, "kasir");
  await notifyLocal("object", terminalTag, {}, { targetTag: " KASIR " });
  expect(titles()).toEqual(expected);
});

test("the same notification is shown once a minute at most", async () => {
  await notifyLocal("Order", "A-1", { code: "1" });
  await notifyLocal("Order", "A-1", { code: "2" });
  jest.advanceTimersByTime(59_999);
  await notifyLocal("Order", "A-1", { code: "1" });
  expect(titles()).toHaveLength(2);
  jest.advanceTimersByTime(1);
  await notifyLocal("Order", "A-1", { code: "1" });
  expect(titles()).toHaveLength(3);
});

test("only the last 500 notifications are remembered", async () => {
  for (let number = 0; number <= 500; number += 1) await notifyLocal("Order", `B-${number}`);
  await notifyLocal("Order", "B-1");
  expect(titles()).toHaveLength(501);
  await notifyLocal("Order", "B-0");
  expect(titles()).toHaveLength(502);
});

test("only the newest 20 notifications stay open, because Android would drop further ones", async () => {
  for (let number = 0; number < 50; number += 1) await notifyLocal("Ticket", `${number}`);
  const ids = unitNotifications.shown.map(({ id }) => id);
  expect(new Set(ids).size).toBe(20);
  expect(new Set(ids.slice(-20)).size).toBe(20);
});

test("the user's setting turns the sound off, and the caller turns vibration on", async () => {
  await notifyLocal("Heard", "");
  setNotif({ soundNewOrder: false });
  await notifyLocal("Felt", "", { code: "7" }, { vibrate: true });
  expect(unitNotifications.shown).toMatchObject([
    { title: "Heard", body: "", data: {}, sound: true },
    { title: "Felt", body: "", data: { code: "7" }, sound: false },
  ]);
  expect(unitVibrations).toEqual([300]);
});

import { initDb } from "../../base/db/database";
import {
  getLastSync,
  getLastSyncMs,
  getWatermark,
  noteServerContact,
  setWatermark,
  shouldForceSync,
  syncWarnLevel,
} from "./syncState";

const DAY_MS = 86_400_000;

beforeEach(() => jest.useFakeTimers({ now: Date.parse("2026-03-01T05:00:00Z") }));
afterEach(() => jest.useRealTimers());

test("a device that has never reached the backend can't take payments", () => {
  expect([syncWarnLevel(), shouldForceSync(), getLastSync()]).toEqual(["block7", true, ""]);
});

test.each([
  [3 * DAY_MS, "ok", false],
  [3 * DAY_MS + 1, "warn3", false],
  [7 * DAY_MS, "warn3", false],
  [7 * DAY_MS + 1, "block7", true],
] as const)("after %i ms without contact the warning level is %s", (age, level, isForced) => {
  noteServerContact();
  expect(getLastSync()).toBe("2026-03-01 05:00:00");
  jest.advanceTimersByTime(age);
  expect([syncWarnLevel(), syncWarnLevel(getLastSyncMs())]).toEqual([level, level]);
  expect([shouldForceSync(), shouldForceSync("2026-03-01T05:00:00Z")]).toEqual([
    isForced,
    isForced,
  ]);
});

test("setting one time of a domain leaves the other unchanged", async () => {
  await initDb();
  await setWatermark("member", { pull: "p1" });
  await setWatermark("member", { push: "q1" });
  expect(await getWatermark("member")).toEqual({ push: "q1", pull: "p1" });
  await setWatermark("member", { pull: "" });
  expect(await getWatermark("member")).toEqual({ push: "q1", pull: "" });
  expect(await getWatermark("table")).toEqual({ push: "", pull: "" });
});

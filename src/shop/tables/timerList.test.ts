import { openShop } from "../../../tests/unit/shop";
import { exec } from "../../base/db/database";
import { getJSON, setJSON } from "../../base/store";
import { TABLE_TIMER_TIM_KEY } from "./tableTimers";
import {
  changeListedTimers,
  extendTimerIfOver,
  listTimers,
  timeParts,
  timerStateOf,
  warningMinutes,
} from "./timerList";

beforeEach(openShop);

const storeTimers = (...timers: object[]) => setJSON(TABLE_TIMER_TIM_KEY, timers);
const MINUTE_MS = 60_000;

test("timers go on without a screen, and also while a screen updates them every ten seconds", async () => {
  await storeTimers({ id: "A1", elapsed: 0, limit: 90, at: Date.now() });
  const seen: unknown[] = [];
  for (let tick = 0; tick < 6; tick += 1) {
    jest.advanceTimersByTime(MINUTE_MS / 6);
    await changeListedTimers((timer) => timer);
    seen.push((await listTimers())[0]?.elapsed);
  }
  expect(seen).toEqual([0.17, 0.34, 0.51, 0.68, 0.85, 1.02]);
  jest.advanceTimersByTime(60 * MINUTE_MS);
  expect(await listTimers()).toMatchObject([{ id: "A1", section: "Dalam", elapsed: 61.02 }]);
});

test("a timer far over its limit is extended with each update until it is within the limit", async () => {
  await storeTimers({ id: "A1", elapsed: 118, limit: 90, at: Date.now() });
  const limits: unknown[] = [];
  for (let tick = 0; tick < 3; tick += 1) {
    jest.advanceTimersByTime(MINUTE_MS / 6);
    await changeListedTimers(extendTimerIfOver);
    limits.push((await listTimers())[0]?.limit);
  }
  expect(limits).toEqual([105, 120, 120]);
});

test("a table has one timer, and the timer of a deleted table is deleted with the next change", async () => {
  await exec("INSERT INTO ms_table (id, tableNo, sectionId) VALUES ('7', 'A-01', ' Balkon ')");
  await storeTimers(
    { id: "a1", elapsed: 5, limit: 60, note: "kept" },
    { id: "A-1", elapsed: 9, limit: 90 },
    { id: "B1", elapsed: 9, limit: 90 },
  );
  expect(await listTimers()).toMatchObject([{ id: "A1", elapsed: 5, section: "Balkon" }]);
  expect(await getJSON(TABLE_TIMER_TIM_KEY)).toHaveLength(3);
  await changeListedTimers((timer) => ({ ...timer, limit: timer.limit + 30 }));
  expect(await getJSON(TABLE_TIMER_TIM_KEY)).toMatchObject([{ id: "A1", limit: 90, note: "kept" }]);
});

test.each([
  [80, "10", true, "warning", 10],
  [79.9, "10", true, "fine", 11],
  [80.1, "10", true, "warning", 10],
  [89.5, "", true, "fine", 1],
  [90, "", true, "warning", 0],
  [90.5, "10", true, "over", 1],
  [95.9, "10", true, "over", 5],
  [95.9, "10", false, "fine", 0],
])(
  "after %d of 90 minutes, with a warning %j minutes before the limit and warnings on: %j, a timer shows: %s %i",
  (elapsed, warnBefore, enabled, state, minutes) => {
    expect(timerStateOf({ elapsed, limit: 90 }, { enabled, warnBefore })).toEqual({
      state,
      minutes,
    });
  },
);

test.each([
  [59.99, { minutes: 59, seconds: 59 }],
  [60, { hours: 1, seconds: 0 }],
  [61.5, { hours: 1, minutes: 1 }],
  [120.25, { hours: 2, seconds: 15 }],
])("%d minutes are shown as %j", (elapsed, parts) => {
  expect(timeParts(elapsed)).toEqual(parts);
});

test("a warning time that isn't a number counts as 0", () => {
  expect(["10", "", "x", "-5"].map((warnBefore) => warningMinutes({ warnBefore }))).toEqual([
    10, 0, 0, 0,
  ]);
});

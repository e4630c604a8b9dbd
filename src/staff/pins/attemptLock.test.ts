import { createAttemptLock } from "./attemptLock";

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

const createLockWithFailures = (count: number) => {
  const lock = createAttemptLock();
  for (let i = 0; i < count; i += 1) lock.fail();
  return lock;
};

test.each([
  // Columns: failures, seconds since then, whether a PIN may be tried, seconds until the lock ends,
  // attempts left.
  [4, 0, true, 0, 1],
  [5, 0, false, 60, 0],
  [6, 0, false, 60, 0],
  [5, 59.5, false, 1, 0],
  [5, 60, true, 0, 5],
  [4, 3600, true, 0, 1],
])("the lock after %d failures and %d s", (failures, seconds, open, remaining, left) => {
  const lock = createLockWithFailures(failures);
  jest.advanceTimersByTime(seconds * 1000);
  expect([lock.isOpen(), lock.remainingSec(), lock.attemptsLeft()]).toEqual([
    open,
    remaining,
    left,
  ]);
});

test("a right PIN resets the count of failures", () => {
  const lock = createLockWithFailures(4);
  lock.reset();
  lock.fail();
  expect([lock.isOpen(), lock.attemptsLeft()]).toEqual([true, 4]);
});

test("the lock lasts a minute although the clock was a year ahead", () => {
  jest.setSystemTime(Date.parse("2027-12-23"));
  const lock = createLockWithFailures(5);
  jest.setSystemTime(Date.parse("2026-12-23"));
  expect(lock.remainingSec()).toBe(60);
  jest.advanceTimersByTime(60_000);
  expect(lock.isOpen()).toBe(true);
});

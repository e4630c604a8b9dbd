import { endWhenReleased, holdSession } from "./sessionHold";

test("a session ends only once the guest has seen the change, and at the latest after a while", () => {
  jest.useFakeTimers();
  const end = jest.fn();
  const leaveSuccess = holdSession();
  endWhenReleased(end);
  leaveSuccess();
  const leaveReceipt = holdSession();
  jest.advanceTimersByTime(5000);
  expect(end).not.toHaveBeenCalled();
  leaveReceipt();
  jest.advanceTimersByTime(1000);
  expect(end).toHaveBeenCalledTimes(1);

  holdSession();
  endWhenReleased(end);
  jest.advanceTimersByTime(60_000);
  expect(end).toHaveBeenCalledTimes(2);
  endWhenReleased(end);
  expect(end).toHaveBeenCalledTimes(3);
});

import { endSessionWhenReleased, holdSession } from "./sessionHold";

test("the end of a session is delayed while a screen holds it, but not for ever", () => {
  jest.useFakeTimers();
  const end = jest.fn();
  const leaveSuccess = holdSession();
  endSessionWhenReleased(end);
  leaveSuccess();
  const leaveReceipt = holdSession();
  jest.advanceTimersByTime(5000);
  expect(end).not.toHaveBeenCalled();
  leaveReceipt();
  jest.advanceTimersByTime(1000);
  expect(end).toHaveBeenCalledTimes(1);

  holdSession();
  endSessionWhenReleased(end);
  jest.advanceTimersByTime(60_000);
  expect(end).toHaveBeenCalledTimes(2);
  endSessionWhenReleased(end);
  expect(end).toHaveBeenCalledTimes(3);
});

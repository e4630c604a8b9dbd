import { endWhenReleased, holdSession } from "./sessionHold";

test("the end of a session is delayed while a screen holds it, but not for ever", () => {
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

import { setTerminal } from "../../session/binding";
import { endSessionWhenReleased } from "../../session/sessionHold";
import { createEmptyBill } from "./bill";
import { createOpenBillStore, type OpenBillStore } from "./createOpenBillStore";
import { delaySignOutWhileUnsaved } from "./delaySignOut";

const teh = { id: "M2", name: "Es Teh", basePrice: 18_900, qty: 1 };
const MINUTE = 60_000;

test.each<[string, (open: OpenBillStore, stop: () => void) => void]>([
  ["without dishes again", (open) => open.change((bill) => ({ ...bill, lines: [] }))],
  ["saved", (open) => open.noteStored(true)],
  ["closed", (_open, stop) => stop()],
  ["open for another five minutes", () => jest.advanceTimersByTime(3 * MINUTE)],
])("a sign-out is delayed until the open order is %s", (_, finish) => {
  setTerminal({ terminalCode: "KMGKSR1", branchId: "B001", branchName: "" });
  jest.useFakeTimers();
  const open = createOpenBillStore(createEmptyBill({ modes: ["DINE IN"] }));
  const stop = delaySignOutWhileUnsaved(open);
  open.change((bill) => ({ ...bill, lines: [teh] }));
  // The time before the sign-out doesn't count towards the limit.
  jest.advanceTimersByTime(30 * MINUTE);
  const end = jest.fn();
  endSessionWhenReleased(end);
  jest.advanceTimersByTime(2 * MINUTE);
  expect(end).not.toHaveBeenCalled();
  finish(open, stop);
  jest.advanceTimersByTime(1000);
  expect(end).toHaveBeenCalledTimes(1);
  stop();
  jest.advanceTimersByTime(1000);
});

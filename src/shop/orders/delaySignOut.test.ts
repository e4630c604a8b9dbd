import { setTerminal } from "../../session/binding";
import { endSessionWhenReleased } from "../../session/sessionHold";
import { createEmptyBill } from "./bill";
import { createOpenBillStore, type OpenBillStore } from "./createOpenBillStore";
import { delaySignOutWhileUnsaved } from "./delaySignOut";

const tea = { id: "M2", name: "Es Teh", basePrice: 18_900, qty: 1 };
const MINUTE = 60_000;

test.each<[string, (billStore: OpenBillStore, stop: () => void) => void]>([
  ["without dishes again", (billStore) => billStore.change((bill) => ({ ...bill, lines: [] }))],
  ["saved", (billStore) => billStore.noteStored(true)],
  ["closed", (_open, stop) => stop()],
  ["open for another five minutes", () => jest.advanceTimersByTime(3 * MINUTE)],
])("a sign-out is delayed until the open order is %s", (_, finish) => {
  setTerminal({ terminalCode: "KMGKSR1", branchId: "B001", branchName: "" });
  jest.useFakeTimers();
  const billStore = createOpenBillStore(createEmptyBill({ modes: ["DINE IN"] }));
  const stop = delaySignOutWhileUnsaved(billStore);
  billStore.change((bill) => ({ ...bill, lines: [tea] }));
  // The time before the sign-out doesn't count towards the limit.
  jest.advanceTimersByTime(30 * MINUTE);
  const end = jest.fn();
  endSessionWhenReleased(end);
  jest.advanceTimersByTime(2 * MINUTE);
  expect(end).not.toHaveBeenCalled();
  finish(billStore, stop);
  jest.advanceTimersByTime(1000);
  expect(end).toHaveBeenCalledTimes(1);
  stop();
  jest.advanceTimersByTime(1000);
});

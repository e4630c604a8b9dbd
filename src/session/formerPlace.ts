/**
 * The device has left a branch, or a merchant, whose staff it still knows. Merchants count their users alike, so a
 * PIN from there would pass as somebody else's at the next place.
 */

import { createListeners } from "../base/listeners";
import { createStoredValue } from "../base/storedValue";
import { clearGrant } from "./grants";

const hasLeft = createStoredValue<boolean>({
  key: "tamboru.staff.left",
  initial: false,
  parse: (text) => text === "1",
  format: (isSo) => (isSo ? "1" : "0"),
});

const leavings = createListeners();

/** Called when there are staff to be forgotten. */
export const onPlaceLeft = leavings.subscribe;

/** Nobody comes back here offline; the rest is forgotten before anybody signs in at the next place. */
export function leavePlace(): void {
  clearGrant();
  void hasLeft.set(true);
  leavings.notify();
}

export async function mustForgetStaff(): Promise<boolean> {
  await hasLeft.load();
  return hasLeft.get();
}

export const noteStaffForgotten = hasLeft.clear;

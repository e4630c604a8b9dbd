/**
 * Records that the device has left a branch or merchant, so that it must delete the staff data from
 * there. Two merchants may use the same user id. Without the deletion, a PIN from the former
 * merchant could be accepted for another person at the next one.
 */

import { createListeners } from "../base/listeners";
import { createStoredValue } from "../base/storedValue";
import { clearGrant } from "./grants";

const storedRemovalFlag = createStoredValue<boolean>({
  key: "tamboru.staff.left",
  initial: false,
  parse: (text) => text === "1",
  format: (isNeeded) => (isNeeded ? "1" : "0"),
});

const removalListeners = createListeners();

/** Calls the listener when staff data must be deleted from the device. */
export const onStaffRemovalNeeded = removalListeners.subscribe;

/**
 * Deletes the offline grants, so that nobody can sign in offline any more. The other staff data are
 * deleted in the background, or during the next sign-in.
 */
export function markStaffForRemoval(): void {
  clearGrant();
  void storedRemovalFlag.set(true);
  removalListeners.notify();
}

export async function isStaffRemovalNeeded(): Promise<boolean> {
  await storedRemovalFlag.load();
  return storedRemovalFlag.get();
}

export const markStaffRemoved = storedRemovalFlag.clear;

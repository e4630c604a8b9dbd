import { type AttemptLock, createAttemptLock } from "../src/staff/pins/attemptLock";

/** A staff member or a terminal, with its PIN. */
export type PinHolder = {
  /** The PIN itself; empty if none has been set. */
  pin: string;
  /** Goes up by one with each new PIN, so that a device notices that its stored PIN is outdated. */
  pinVersion?: number;
};

const locks = new WeakMap<PinHolder, AttemptLock>();

/**
 * Counts an attempt to enter the PIN. After too many wrong ones, even the right PIN is refused for
 * a while. `isRight`: whether the entered PIN was right.
 */
export function recordPinAttempt(owner: PinHolder, isRight: boolean): "right" | "wrong" | "locked" {
  const lock = locks.get(owner) ?? createAttemptLock();
  locks.set(owner, lock);
  if (!lock.isOpen()) return "locked";
  if (isRight) lock.reset();
  else lock.fail();
  if (!lock.isOpen()) return "locked";
  return isRight ? "right" : "wrong";
}

/** Whether the text can be a PIN: 4 to 12 digits. */
export const isValidPin = (pin: string) => /^\d{4,12}$/.test(pin);

/** Sets a new PIN. Wrong attempts at the old one don't count any more. */
export function setPin(owner: PinHolder, pin: string): void {
  locks.delete(owner);
  owner.pinVersion = currentPinVersionOf(owner) + 1;
  owner.pin = pin;
}

export const currentPinVersionOf = ({ pinVersion }: PinHolder) => pinVersion ?? 1;

import { type AttemptLock, createAttemptLock } from "../src/staff/pins/attemptLock";

/** Somebody or something that a PIN opens. */
export type PinOwner = {
  /** The empty text when none has been set. */
  pin: string;
  /** Counts the PINs that there have been, so that a device learns that its own record is old. */
  pinVersion?: number;
};

const locks = new WeakMap<PinOwner, AttemptLock>();

/** Counts wrong PINs: after too many of them not even the right one opens for a while. */
export function judgePin(owner: PinOwner, isRight: boolean): "right" | "wrong" | "locked" {
  const lock = locks.get(owner) ?? createAttemptLock();
  locks.set(owner, lock);
  if (!lock.isOpen()) return "locked";
  if (isRight) lock.reset();
  else lock.fail();
  if (!lock.isOpen()) return "locked";
  return isRight ? "right" : "wrong";
}

export const isNewPin = (pin: string) => /^\d{4,12}$/.test(pin);

/** A new PIN counts from the first try, however often the old one was missed. */
export function setPin(owner: PinOwner, pin: string): void {
  locks.delete(owner);
  owner.pinVersion = pinVersionOf(owner) + 1;
  owner.pin = pin;
}

export const pinVersionOf = ({ pinVersion }: PinOwner) => pinVersion ?? 1;

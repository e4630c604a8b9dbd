/**
 * Whether the sign-in form remembers the account. The choice is only in memory: after a restart it
 * is on again.
 */

import {
  clearRememberedAccount,
  type RememberedAccount,
  saveRememberedAccount,
} from "../../session/rememberedAccount";

let isOn = true;

export function isRememberOn(): boolean {
  return isOn;
}

/**
 * Sets whether the sign-in form remembers the user name. If it shouldn't, the remembered name is
 * deleted immediately, even if no sign-in follows.
 */
export function setRememberFlag(on: boolean): void {
  isOn = on;
  if (!on) void clearRememberedAccount();
}

export function applyRememberMe(account: RememberedAccount): void {
  void (isOn ? saveRememberedAccount(account) : clearRememberedAccount());
}

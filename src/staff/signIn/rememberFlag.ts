/** Whether the sign-in form offers the account again. Holds until the app ends. */

import {
  clearRememberedAccount,
  type RememberedAccount,
  saveRememberedAccount,
} from "../../session/rememberedAccount";

let isOn = true;

export function getRememberFlag(): boolean {
  return isOn;
}

/** Switched off, it forgets the account at once, even when no sign-in follows. */
export function setRememberFlag(on: boolean): void {
  isOn = on;
  if (!on) void clearRememberedAccount();
}

export function applyRememberMe(account: RememberedAccount): void {
  void (isOn ? saveRememberedAccount(account) : clearRememberedAccount());
}

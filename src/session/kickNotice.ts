/**
 * The message that the sign-in screen shows after a session was ended by the backend, not by the
 * user.
 */

import { createListeners } from "../base/listeners";

const listeners = createListeners();
let notice: string | null = null;

export const subscribeKickNotice = listeners.subscribe;

export function setKickNotice(text: string): void {
  notice = text;
  listeners.notify();
}

export function peekKickNotice(): string | null {
  return notice;
}

export function consumeKickNotice(): string | null {
  const text = notice;
  notice = null;
  return text;
}

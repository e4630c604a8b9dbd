/** Tells the backend where its push messages reach this device and who is signed in there. */

import { retryDelayMs } from "../../base/retryDelay";
import { notifications } from "../../platform/notifications";
import { onSessionEnd } from "../../session/listeners";
import { getRefreshToken, getSession, getSessionToken } from "../../session/session";
import { getApiMode } from "../api/apiMode";
import { ApiPath } from "../api/apiPath";
import { askMerchant } from "../api/verdict";

type Registration = { userId: string; terminalId: string };

/** What the backend hasn't been told yet. */
let pending: Registration | null = null;
let attempts = 0;
let timer: ReturnType<typeof setTimeout> | undefined;

onSessionEnd(forgetPending);

/**
 * Asks for the permission to notify, also where nothing is to be sent, since notifications of the
 * app's own need it too. Until it has succeeded, it tries again by itself.
 */
export async function registerPushToken(userId: string, terminalId: string): Promise<void> {
  const registration = { userId, terminalId };
  pending = registration;
  const pushToken = await getPushToken();
  // Somebody else may have signed in meanwhile.
  if (pending !== registration) return;
  if (!notifications.getPushToken) forgetPending();
  else if (!pushToken) scheduleRetry();
  else if (getApiMode() !== "real") forgetPending();
  else await send(registration, pushToken);
}

/** false when it has to be tried again. */
export async function retryPendingPushToken(): Promise<boolean> {
  const registration = pending;
  if (!registration || getApiMode() !== "real") return true;
  const pushToken = await getPushToken();
  if (pending !== registration) return true;
  if (pushToken) return send(registration, pushToken);
  scheduleRetry();
  return false;
}

/** The backend has just taken something, so it can be reached. */
export function notifyPushSyncSuccess(): void {
  void retryPendingPushToken();
}

async function send(registration: Registration, pushToken: string): Promise<boolean> {
  const body = { ...registration, pushToken, platform: "android" };
  const isTold =
    (await hasAccess()) && (await askMerchant(ApiPath.pushRegister, { body })).is !== "silent";
  if (pending !== registration) return true;
  if (isTold) forgetPending();
  else scheduleRetry();
  return isTold;
}

/** Without a token, the backend's refusal would sign out a cashier who works offline. */
async function hasAccess(): Promise<boolean> {
  if (getSession()?.offline) return false;
  return getSessionToken() !== "" || (await getRefreshToken()) !== "";
}

function scheduleRetry(): void {
  if (timer) return;
  attempts += 1;
  timer = setTimeout(() => {
    timer = undefined;
    void retryPendingPushToken();
  }, retryDelayMs(attempts));
}

function forgetPending(): void {
  pending = null;
  attempts = 0;
  clearTimeout(timer);
  timer = undefined;
}

let isAsked = false;

/**
 * Whether the app may notify. Asks the user once for each start of the app: Android pauses the app for the
 * question even when it shows none, which closes the keyboard.
 */
export async function ensurePushPermission(): Promise<boolean> {
  try {
    if (await notifications.isPermitted()) return true;
    if (isAsked) return false;
    isAsked = true;
    return await notifications.requestPermission();
  } catch {
    return false;
  }
}

/** null when the device can't be reached by push messages. */
export async function getPushToken(): Promise<string | null> {
  try {
    // First, since older systems ask for the permission only once there is a channel.
    await notifications.createChannel();
    if (!(await ensurePushPermission())) return null;
    return (await notifications.getPushToken?.()) || null;
  } catch {
    return null;
  }
}

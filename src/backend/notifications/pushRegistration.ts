/** Registers the device with the backend, so that the signed-in user gets push messages on it. */

import { retryDelayMs } from "../../base/retryDelay";
import { notifications } from "../../platform/notifications";
import { onSessionEnd } from "../../session/listeners";
import { getRefreshToken, getSession, getSessionToken } from "../../session/session";
import { getApiMode } from "../api/apiMode";
import { ApiPath } from "../api/apiPath";
import { requestFromBackend } from "../api/classifyAnswer";

type Registration = { userId: string; terminalId: string };

/** The registration that the backend doesn't have yet. */
let pending: Registration | null = null;
let attempts = 0;
let timer: ReturnType<typeof setTimeout> | undefined;

onSessionEnd(clearPending);

/**
 * Asks for the permission to show notifications, and registers the device for push messages. Tries
 * again until the backend has answered or the session ends. On a device without a backend, it only
 * asks for the permission, because the app's own notifications need that too. Browsers aren't
 * registered.
 */
export async function registerPushToken(userId: string, terminalId: string): Promise<void> {
  const registration = { userId, terminalId };
  pending = registration;
  const pushToken = await getPushToken();
  // Somebody else may have signed in meanwhile.
  if (pending !== registration) return;
  if (!notifications.getPushToken) clearPending();
  else if (!pushToken) scheduleRetry();
  else if (getApiMode() !== "real") clearPending();
  else await sendRegistration(registration, pushToken);
}

/**
 * Tries again to register the device, if that is still needed. Returns false if yet another try is
 * necessary.
 */
export async function retryPendingPushToken(): Promise<boolean> {
  const registration = pending;
  if (!registration || getApiMode() !== "real") return true;
  const pushToken = await getPushToken();
  if (pending !== registration) return true;
  if (pushToken) return sendRegistration(registration, pushToken);
  scheduleRetry();
  return false;
}

/**
 * Tries again to register the device for push messages, if that is still needed. Call it when
 * queued changes were sent to the backend, because the backend can be reached at that time.
 */
export function notifyPushSyncSuccess(): void {
  void retryPendingPushToken();
}

async function sendRegistration(registration: Registration, pushToken: string): Promise<boolean> {
  const body = { ...registration, pushToken, platform: "android" };
  const isAnswered =
    (await canHaveToken()) &&
    (await requestFromBackend(ApiPath.pushRegister, { body })).is !== "silent";
  if (pending !== registration) return true;
  if (isAnswered) clearPending();
  else scheduleRetry();
  return isAnswered;
}

/**
 * Whether the request can have a token. Without a token the backend would refuse the request, and
 * that would sign out a cashier who works offline.
 */
async function canHaveToken(): Promise<boolean> {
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

function clearPending(): void {
  pending = null;
  attempts = 0;
  clearTimeout(timer);
  timer = undefined;
}

let wasPermissionRequested = false;

/**
 * Whether the app may show notifications. If it may not, asks the user, but only once after each
 * start of the app. Android pauses the app for each such question, even if it doesn't show the
 * question, and that closes the keyboard.
 */
export async function ensurePushPermission(): Promise<boolean> {
  try {
    if (await notifications.isPermitted()) return true;
    if (wasPermissionRequested) return false;
    wasPermissionRequested = true;
    return await notifications.requestPermission();
  } catch {
    return false;
  }
}

/**
 * Returns the token with which push messages reach this device. Asks the user for the permission
 * first, if necessary. Returns null without the permission, in browsers, and on failure.
 */
export async function getPushToken(): Promise<string | null> {
  try {
    // The channel comes first, because some Android versions don't ask for the permission while the
    // app has no channel.
    await notifications.createChannel();
    if (!(await ensurePushPermission())) return null;
    return (await notifications.getPushToken?.()) || null;
  } catch {
    return null;
  }
}

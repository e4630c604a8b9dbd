import { logIfItFails } from "../../base/failures";
import { notifications } from "../../platform/notifications";
import { vibrate } from "../../platform/vibration";
import { resolveEffectiveTag } from "../../session/device/deviceTag";
import { isTagSoundEnabled, loadNotifPrefs } from "./preferences";

const REPEAT_WINDOW_MS = 60_000;
const MAX_REMEMBERED = 500;
const VIBRATION_MS = 300;

/**
 * Which terminals show the notification, as a tag such as "kasir". Without a tag, all of them do.
 * Terminals with full access show every notification.
 */
export type NotificationTarget = string | { tag?: string; targetTag?: string; vibrate?: boolean };

/** When each notification was last shown, in the sequence in which they were first shown. */
const shownAt = new Map<string, number>();

/**
 * Shows a notification now, if it is meant for this kind of terminal. The same notification is
 * shown once a minute at most. Never rejects.
 */
export async function notifyLocal(
  title: string,
  body: string,
  data: Record<string, unknown> = {},
  target: NotificationTarget = {},
): Promise<void> {
  const { tag, targetTag, vibrate: wantsVibration } = asRecord(target);
  await logIfItFails("show a notification", async () => {
    if (!isForThisDevice(tag ?? targetTag ?? "")) return;
    if (wasJustShown(JSON.stringify([title, body, data]))) return;
    await loadNotifPrefs();
    await notifications.show({ title, body, data, sound: isTagSoundEnabled() });
    if (wantsVibration) vibrate(VIBRATION_MS);
  });
}

const asRecord = (target: NotificationTarget) =>
  typeof target === "string" ? { tag: target } : target;

function isForThisDevice(targetTag: string): boolean {
  const wanted = targetTag.trim().toLowerCase();
  const own = resolveEffectiveTag();
  return wanted === "" || own === "full_access" || own === wanted;
}

function wasJustShown(key: string): boolean {
  const now = Date.now();
  const last = shownAt.get(key);
  if (last !== undefined && now - last < REPEAT_WINDOW_MS) return true;
  shownAt.set(key, now);
  const [first] = shownAt.keys();
  if (shownAt.size > MAX_REMEMBERED && first !== undefined) shownAt.delete(first);
  return false;
}

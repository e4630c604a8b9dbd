import { logIfItFails } from "../../base/failures";
import { notifications } from "../../platform/notifications";
import { vibrate } from "../../platform/vibration";
import { resolveEffectiveTag } from "../../session/device/deviceTag";
import { isTagSoundEnabled, loadNotifPrefs } from "./preferences";

const REPEAT_WINDOW_MS = 60_000;
const MAX_REMEMBERED = 500;
const VIBRATION_MS = 300;

/**
 * How many notifications stay open. Each further one replaces the oldest: Android drops an app's
 * new notifications without a sound as long as 24 or more of its older ones are open.
 */
const MAX_OPEN = 20;
let shownCount = 0;

/**
 * The kind of terminal that the notification is for, as a tag such as "kasir". A device of another
 * kind doesn't show it, unless it has full access. Without a tag, every device shows it.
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
    const id = `tamboru-${shownCount % MAX_OPEN}`;
    shownCount += 1;
    await notifications.show({ id, title, body, data, sound: isTagSoundEnabled() });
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

import { logAndReturn } from "../../base/failures";
import { readRecord } from "../../base/reading";
import { getJSON, updateJSON } from "../../base/store";

/** The device's settings for notifications. */
export type NotifPrefs = {
  soundNewOrder: boolean;
  /** On a kitchen terminal: prints a ticket as soon as the backend has sent it. */
  autoPrintKitchen: boolean;
  customerDisplay: boolean;
};

const KEY = "tamboru.device.notif";
const DEFAULTS: NotifPrefs = {
  soundNewOrder: true,
  autoPrintKitchen: true,
  customerDisplay: false,
};

let stored: Partial<NotifPrefs> = {};
/**
 * What was changed since the app started. It replaces the stored values, even if those are read
 * later.
 */
let changed: Partial<NotifPrefs> = {};

const reading = getJSON<unknown>(KEY).then((record) => {
  stored = readFlags(record);
});

/**
 * Returns the settings once they have been read from storage. Right after the start of the app,
 * `getNotif` may still return the defaults.
 */
export async function loadNotifPrefs(): Promise<NotifPrefs> {
  await reading;
  return getNotif();
}

export function getNotif(): NotifPrefs {
  return { ...DEFAULTS, ...stored, ...changed };
}

/** Changes the given settings; the others stay as they are. */
export function setNotif(changes: Partial<NotifPrefs>): NotifPrefs {
  changed = { ...changed, ...changes };
  updateJSON<unknown>(KEY, {}, (record) => ({
    ...DEFAULTS,
    ...readFlags(record),
    ...changes,
  })).catch(logAndReturn("store the settings of notifications"));
  return getNotif();
}

/** Whether notifications make a sound. The setting is the same for all tags. */
export function isTagSoundEnabled(_tag?: string): boolean {
  return getNotif().soundNewOrder;
}

/** Always false: a notification vibrates only if its caller asks for that. */
export function isTagVibrateEnabled(_tag?: string): boolean {
  return false;
}

function readFlags(record: unknown): Partial<NotifPrefs> {
  const flags = Object.entries(readRecord(record)).filter(
    ([name, value]) => Object.hasOwn(DEFAULTS, name) && typeof value === "boolean",
  );
  return Object.fromEntries(flags);
}

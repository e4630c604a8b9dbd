import { noteFailure } from "../../base/failures";
import { readRecord } from "../../base/reading";
import { getJSON, updateJSON } from "../../base/store";

/** What the device's user wants to hear of. */
export type NotifPrefs = {
  soundNewOrder: boolean;
  /** Prints a kitchen ticket as soon as the backend has sent it. */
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
/** What was set in this run. It wins, also over a stored record that is still being read. */
let changed: Partial<NotifPrefs> = {};

const reading = getJSON<unknown>(KEY).then((record) => {
  stored = flagsOf(record);
});

/** For whoever acts on them: right after a start, they may still be read. */
export async function loadNotif(): Promise<NotifPrefs> {
  await reading;
  return getNotif();
}

export function getNotif(): NotifPrefs {
  return { ...DEFAULTS, ...stored, ...changed };
}

/** Fields that are not given stay. */
export function setNotif(changes: Partial<NotifPrefs>): NotifPrefs {
  changed = { ...changed, ...changes };
  updateJSON<unknown>(KEY, {}, (record) => ({
    ...DEFAULTS,
    ...flagsOf(record),
    ...changes,
  })).catch(noteFailure("keep the notifications' settings"));
  return getNotif();
}

/** Whether notifications are heard. All tags hear the same. */
export function isTagSoundEnabled(_tag?: string): boolean {
  return getNotif().soundNewOrder;
}

/** No tag vibrates by itself: whoever raises a notification asks for it. */
export function isTagVibrateEnabled(_tag?: string): boolean {
  return false;
}

function flagsOf(record: unknown): Partial<NotifPrefs> {
  const flags = Object.entries(readRecord(record)).filter(
    ([name, value]) => Object.hasOwn(DEFAULTS, name) && typeof value === "boolean",
  );
  return Object.fromEntries(flags);
}

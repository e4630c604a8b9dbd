import { getJSON, setJSON } from "../../base/store";

const KEY = "tamboru.settings.autocut";

/** Whether the device's setting for cutting the paper after each document is on. */
export async function getAutocut(): Promise<boolean> {
  return (await getJSON<unknown>(KEY)) !== false;
}

/**
 * Whether a station cuts the paper. The device's setting must be on, and the station's own setting,
 * too: not every printer has a blade.
 */
export async function cutsPaper(station: { autocut?: boolean } | null): Promise<boolean> {
  return station?.autocut !== false && (await getAutocut());
}

export const setAutocut = (isOn: boolean) => setJSON(KEY, isOn);

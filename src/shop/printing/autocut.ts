import { getJSON, setJSON } from "../../base/store";

const KEY = "tamboru.settings.autocut";

/** Whether this device has paper cut after a document. */
export async function getAutocut(): Promise<boolean> {
  return (await getJSON<unknown>(KEY)) !== false;
}

/** A station may leave it uncut all the same: not every printer has a blade. */
export async function isCutAt(station: { autocut?: boolean } | null): Promise<boolean> {
  return station?.autocut !== false && (await getAutocut());
}

export const setAutocut = (isOn: boolean) => setJSON(KEY, isOn);

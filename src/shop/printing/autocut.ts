import { getJSON, setJSON } from "../../base/store";

const KEY = "tamboru.settings.autocut";

/** Whether paper is cut after a document, where the station has no setting of its own. */
export async function getAutocut(): Promise<boolean> {
  return (await getJSON<unknown>(KEY)) !== false;
}

export const setAutocut = (isOn: boolean) => setJSON(KEY, isOn);

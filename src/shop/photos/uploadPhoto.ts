import { getApiMode } from "../../backend/api/apiMode";
import { createTroubleLog } from "../../base/appLog";
import { tr } from "../../base/i18n/lookup";
import { readText } from "../../base/reading";
import { getBinding } from "../../session/binding";
import { URL_LENGTH } from "../expenses/terminalExpenses";
import { uploadTerminalFile } from "./terminalUpload";

export function isRemotePhoto(value: unknown): boolean {
  return /^https?:\/\//i.test(readText(value).trim());
}

/** Empty on a device that is no terminal. */
export function boundTerminalId(): string {
  return getBinding()?.terminalId.trim() ?? "";
}

/** The terminal in whose name the backend can be asked; empty when it can't be. */
export function askingTerminalId(): string {
  return getApiMode() === "real" ? boundTerminalId() : "";
}

const logTrouble = createTroubleLog("photo");

/** Gives the web address of a photo; empty when it could not be sent. Never fails. */
export async function uploadExpensePhotoFirst(uri: string): Promise<string> {
  const address = uri.trim();
  if (isRemotePhoto(address)) return address.slice(0, URL_LENGTH);
  const terminalId = askingTerminalId();
  if (address === "" || terminalId === "") return "";
  const answer = await uploadTerminalFile(terminalId, address);
  if (answer.ok && isSafeAddress(answer.data.url)) {
    void logTrouble("");
    return answer.data.url;
  }
  const { status, errorCode = "" } = answer.ok ? { status: "url" } : answer;
  void logTrouble(tr("expense.photoPending"), `${status} ${errorCode}`.trim());
  return "";
}

/** Others will open it, so it must come over a safe line, and whole. */
function isSafeAddress(url: string): boolean {
  return url.length <= URL_LENGTH && /^https:\/\/.+$/i.test(url);
}

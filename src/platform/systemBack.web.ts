import { addBackListener, callBackListeners } from "./backListeners";
import type { OnSystemBack } from "./systemBack.types";

/**
 * How many entries the app adds to the browser's history. Without them, the Back button would leave
 * the page and end the session. A press goes back by one entry, so several presses in a row are
 * possible. Entries are added on a click if possible, because browsers skip those that a page adds
 * without one.
 */
const HISTORY_ENTRIES = 6;

/** The number of the current history entry. The page's own entry is 0. */
const readEntryNumber = () => Number(history.state) || 0;

/**
 * The number of the history entry that the app saw last. It isn't always 0 at the start, because a
 * reloaded page still has its entries.
 */
let entryNumber = readEntryNumber();

function addHistoryEntries(): void {
  for (entryNumber = readEntryNumber(); entryNumber < HISTORY_ENTRIES; ) {
    entryNumber += 1;
    history.pushState(entryNumber, "");
  }
}

function handleBack(): void {
  // The browser's Forward button triggers this event too.
  const isForward = readEntryNumber() >= entryNumber;
  entryNumber = readEntryNumber();
  if (isForward) return;
  if (closeDialog() || callBackListeners()) {
    if (entryNumber === 0) addHistoryEntries();
  } else if (entryNumber > 0) {
    // No listener has used this press, so the next one may leave the page.
    history.go(-entryNumber);
    entryNumber = 0;
  }
}

/**
 * Closes the open dialog, if there is one, by sending the Escape key to the page. Returns whether a
 * dialog was open. A dialog that the user must answer stays open.
 */
function closeDialog(): boolean {
  if (!document.querySelector('[aria-modal="true"]')) return false;
  document.dispatchEvent(new KeyboardEvent("keyup", { key: "Escape" }));
  return true;
}

let isListening = false;

export const onSystemBack: OnSystemBack = (listener) => {
  if (!isListening) {
    isListening = true;
    addEventListener("click", addHistoryEntries, true);
    addEventListener("popstate", handleBack);
  }
  return addBackListener(listener);
};

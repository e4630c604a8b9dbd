import { listenToBack, tellBackListeners } from "./backListeners";
import type { OnSystemBack } from "./systemBack.types";

/**
 * The browser's button leaves the page, and the sign-in with it. So one more entry lies on top of the
 * page's own in the history, and takes the press. Browsers only respect an entry that follows a tap.
 */
const TOP = "top";

function coverPage(): void {
  if (history.state !== TOP) history.pushState(TOP, "");
}

function takePress(): void {
  // The browser's way forward leads here too.
  if (history.state === TOP) return;
  if (closeDialog() || tellBackListeners()) coverPage();
}

/** A dialog closes on Escape, where it may be closed at all. */
function closeDialog(): boolean {
  if (!document.querySelector('[aria-modal="true"]')) return false;
  document.dispatchEvent(new KeyboardEvent("keyup", { key: "Escape" }));
  return true;
}

let isCovered = false;

export const onSystemBack: OnSystemBack = (listener) => {
  if (!isCovered) {
    isCovered = true;
    addEventListener("click", coverPage, true);
    addEventListener("popstate", takePress);
  }
  return listenToBack(listener);
};

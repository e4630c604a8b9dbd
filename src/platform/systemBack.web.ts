import { listenToBack, tellBackListeners } from "./backListeners";
import type { OnSystemBack } from "./systemBack.types";

/**
 * The browser's button leaves the page, and the sign-in with it. So more entries lie on top of the page's
 * own in the history, and take the presses. Browsers pass over entries that were added without a tap, and over
 * all below them. So a press adds none, and there are enough for several presses in a row.
 */
const LAYERS = 6;

/** How many lie there now: each entry knows its place. */
const readLayer = () => Number(history.state) || 0;

/** A page that is loaded anew keeps its entries. */
let layer = readLayer();

function coverPage(): void {
  for (layer = readLayer(); layer < LAYERS; ) {
    layer += 1;
    history.pushState(layer, "");
  }
}

function takePress(): void {
  // The browser's way forward leads here too.
  const isForward = readLayer() >= layer;
  layer = readLayer();
  if (isForward) return;
  if (closeDialog() || tellBackListeners()) {
    if (layer === 0) coverPage();
  } else if (layer > 0) {
    // Nobody has used it, so the next press may leave the page.
    history.go(-layer);
    layer = 0;
  }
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

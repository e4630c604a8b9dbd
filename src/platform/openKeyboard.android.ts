import { findNodeHandle, UIManager } from "react-native";
import type { OpenKeyboard } from "./openKeyboard.types";

/**
 * When the keyboard is requested, in milliseconds after the window was shown. There are several
 * requests, because Android refuses them until the window has the focus, some frames later, and
 * React Native has no event for that. If the keyboard is open already, a request changes nothing.
 */
const TRIES_AFTER_MS = [50, 150, 300, 600];

export const openKeyboard: OpenKeyboard = (field) => {
  const timers = TRIES_AFTER_MS.map((wait) =>
    setTimeout(() => {
      // `field.focus()` does nothing here, because the field has the focus already.
      if (field.isFocused())
        UIManager.dispatchViewManagerCommand(findNodeHandle(field), "focus", []);
    }, wait),
  );
  return () => timers.forEach(clearTimeout);
};

import { findNodeHandle, UIManager } from "react-native";
import type { OpenKeyboard } from "./openKeyboard.types";

/**
 * Android gives a window the focus some frames after it has shown it. Before that it refuses to open the keyboard, and
 * React Native has no event for that moment. So the keyboard is asked for several times; an open one stays as it is.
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

import { useFocusEffect } from "@react-navigation/native";
import { useCallback } from "react";
import { appState } from "../platform/appState";

/**
 * Calls `callback` each time the screen or the app comes to the front, and whenever `callback`
 * changes. `delayMs`: calls it only after this time, and not at all if the screen or the app has
 * left the front by then.
 */
export function useOnFocus(callback: () => void, delayMs = 0): void {
  useFocusEffect(
    useCallback(() => {
      let timer: ReturnType<typeof setTimeout> | undefined;
      const scheduleCallback = (isInFront: boolean) => {
        clearTimeout(timer);
        if (isInFront) timer = setTimeout(callback, delayMs);
      };
      scheduleCallback(true);
      const stop = appState.subscribe(scheduleCallback);
      return () => {
        stop();
        scheduleCallback(false);
      };
    }, [callback, delayMs]),
  );
}

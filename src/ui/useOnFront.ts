import { useFocusEffect } from "@react-navigation/native";
import { useCallback } from "react";
import { appState } from "../platform/appState";

/**
 * Calls back each time that the screen or the app comes to the front, and when the callback changes meanwhile. With a
 * delay, it doesn't if the screen or the app leaves the front before.
 */
export function useOnFront(callback: () => void, delayMs = 0): void {
  useFocusEffect(
    useCallback(() => {
      let timer: ReturnType<typeof setTimeout> | undefined;
      const follow = (isInFront: boolean) => {
        clearTimeout(timer);
        if (isInFront) timer = setTimeout(callback, delayMs);
      };
      follow(true);
      const stop = appState.subscribe(follow);
      return () => {
        stop();
        follow(false);
      };
    }, [callback, delayMs]),
  );
}

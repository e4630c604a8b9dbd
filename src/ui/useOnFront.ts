import { useFocusEffect } from "@react-navigation/native";
import { useCallback } from "react";
import { appState } from "../platform/appState";

/** Calls back each time that the screen or the app comes to the front, and when the callback changes meanwhile. */
export function useOnFront(callback: () => void): void {
  useFocusEffect(
    useCallback(() => {
      callback();
      return appState.subscribe((isActive) => isActive && callback());
    }, [callback]),
  );
}

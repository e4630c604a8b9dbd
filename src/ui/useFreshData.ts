import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useRef, useState } from "react";
import { onNewDay } from "../base/time/newDay";
import { appState } from "../platform/appState";
import { useLang } from "./useLang";

type FreshData<T> = {
  /**
   * null until the first successful read. During later reads, and if they fail, the old data stay.
   */
  data: T | null;
  hasFailed: boolean;
  /**
   * Does nothing while another screen is in front. The data are read again when the user returns.
   */
  readAgain: () => void;
};

/**
 * Reads the device's own data for a screen. It reads them again whenever `load` or the language
 * changes, the screen or the app returns to the front, or a new day begins.
 */
export function useFreshData<T>(load: () => Promise<T>): FreshData<T> {
  const fresh = useDataOnFocus(load);
  const { readAgain } = fresh;
  useFocusEffect(
    useCallback(() => {
      const stopReturns = appState.subscribe((isActive) => isActive && readAgain());
      const stopDays = onNewDay(readAgain);
      return () => {
        stopReturns();
        stopDays();
      };
    }, [readAgain]),
  );
  return fresh;
}

/**
 * Like `useFreshData`, but doesn't read again when the app returns to the front or a new day
 * begins. So the data don't change while the user works with them.
 */
export function useDataOnFocus<T>(load: () => Promise<T>): FreshData<T> {
  const [state, setState] = useState<{ data: T | null; hasFailed: boolean }>({
    data: null,
    hasFailed: false,
  });
  const { lang } = useLang();
  const latestRead = useRef(0);
  const isFocused = useRef(false);

  const readAgain = useCallback(async () => {
    if (!isFocused.current) return;
    latestRead.current += 1;
    const thisRead = latestRead.current;
    const result = await load().then(
      (data) => ({ data }),
      () => null,
    );
    if (thisRead !== latestRead.current) return;
    setState((before) =>
      result ? { ...result, hasFailed: false } : { data: before.data, hasFailed: true },
    );
  }, [load]);

  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: some names are read in the language of the screen
    useCallback(() => {
      isFocused.current = true;
      void readAgain();
      return () => {
        isFocused.current = false;
        // Ignores the result of a read that is still running.
        latestRead.current += 1;
      };
    }, [readAgain, lang]),
  );

  return { ...state, readAgain };
}

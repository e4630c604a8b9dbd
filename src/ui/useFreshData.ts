import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useRef, useState } from "react";
import { onNewDay } from "../base/time/newDay";
import { appState } from "../platform/appState";
import { useLang } from "./useLang";

type FreshData<T> = {
  /** null until it could be read once; the old one stays during the next read, and after a failure. */
  data: T | null;
  hasFailed: boolean;
  readAgain: () => void;
};

/**
 * What a screen shows of the device's own data, read each time that the screen or the app comes to the front,
 * and when another day begins.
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

/** As `useFreshData`, but only when the screen comes to the front: nothing changes under somebody's work. */
export function useDataOnFocus<T>(load: () => Promise<T>): FreshData<T> {
  const [state, setState] = useState<{ data: T | null; hasFailed: boolean }>({
    data: null,
    hasFailed: false,
  });
  const { lang } = useLang();
  const latest = useRef(0);
  const isInFront = useRef(false);

  const readAgain = useCallback(async () => {
    if (!isInFront.current) return;
    latest.current += 1;
    const own = latest.current;
    const read = await load().then(
      (data) => ({ data }),
      () => null,
    );
    if (own !== latest.current) return;
    setState((before) =>
      read ? { ...read, hasFailed: false } : { data: before.data, hasFailed: true },
    );
  }, [load]);

  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: some names are read in the language of the screen
    useCallback(() => {
      isInFront.current = true;
      void readAgain();
      return () => {
        isInFront.current = false;
        // Whatever is still being read comes too late.
        latest.current += 1;
      };
    }, [readAgain, lang]),
  );

  return { ...state, readAgain };
}

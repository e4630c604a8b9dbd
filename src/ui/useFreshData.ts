import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useRef, useState } from "react";

export type FreshData<T> = {
  /** null until it could be read once; the old one stays during the next read, and after a failure. */
  data: T | null;
  hasFailed: boolean;
  readAgain: () => void;
};

/** What a screen shows of the device's own data, read each time that it comes to the front. */
export function useFreshData<T>(load: () => Promise<T>): FreshData<T> {
  const [state, setState] = useState<{ data: T | null; hasFailed: boolean }>({
    data: null,
    hasFailed: false,
  });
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
    useCallback(() => {
      isInFront.current = true;
      void readAgain();
      return () => {
        isInFront.current = false;
        // Whatever is still being read comes too late.
        latest.current += 1;
      };
    }, [readAgain]),
  );

  return { ...state, readAgain };
}

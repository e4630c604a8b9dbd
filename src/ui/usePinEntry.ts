import { useCallback, useRef, useState } from "react";
import type { TextInput } from "react-native";
import { MAX_STAFF_PIN_DIGITS } from "./PinField";

/** A PIN that grows key by key. Two quick presses come before the first one is drawn. */
export function usePinEntry(onType: () => void = () => {}) {
  const [pin, setPin] = useState("");
  const latest = useRef("");
  const refused = useRef("");
  const field = useRef<TextInput>(null);

  const change = (next: string) => {
    const { length } = refused.current;
    // What is added to a refused PIN begins another.
    const isAnew = next.length > length && next.startsWith(refused.current);
    refused.current = "";
    latest.current = (isAnew ? next.slice(length) : next).slice(0, MAX_STAFF_PIN_DIGITS);
    setPin(latest.current);
    onType();
  };
  const press = (key: string) => {
    // A key takes the focus in a browser, and whoever goes on typing would type into nothing.
    field.current?.focus();
    if (key === "C") change("");
    else change(key === "⌫" ? latest.current.slice(0, -1) : latest.current + key);
  };
  /** A refused PIN is typed anew; what was said of it stays. */
  const clear = useCallback(() => {
    latest.current = "";
    setPin("");
    field.current?.focus();
  }, []);
  /** A refused PIN stays, to be mended with "⌫". */
  const keepRefused = useCallback(() => {
    refused.current = latest.current;
  }, []);
  return { pin, change, press, clear, keepRefused, field, read: () => latest.current };
}

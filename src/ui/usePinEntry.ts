import { useCallback, useRef, useState } from "react";
import type { TextInput } from "react-native";
import { MAX_STAFF_PIN_DIGITS } from "./PinField";

/**
 * Holds a PIN that is typed on the screen's own keypad. `read` returns the current PIN, even if two
 * quick presses happen before the screen is rendered again.
 */
export function usePinEntry(onType: () => void = () => {}) {
  const [pin, setPin] = useState("");
  const latestPin = useRef("");
  const refusedPin = useRef("");
  const field = useRef<TextInput>(null);

  const change = (next: string) => {
    const { length } = refusedPin.current;
    // If the user adds a digit to a refused PIN, a new PIN begins with that digit.
    const isNewPin = next.length > length && next.startsWith(refusedPin.current);
    refusedPin.current = "";
    latestPin.current = (isNewPin ? next.slice(length) : next).slice(0, MAX_STAFF_PIN_DIGITS);
    setPin(latestPin.current);
    onType();
  };
  const press = (key: string) => {
    // In browsers, a tapped key takes the focus. The field gets it back, so that the user can go on
    // typing on a keyboard.
    field.current?.focus();
    if (key === "C") change("");
    else change(key === "⌫" ? latestPin.current.slice(0, -1) : latestPin.current + key);
  };
  /**
   * Empties the field after a refused PIN. The error message stays, because `onType` isn't called.
   */
  const clear = useCallback(() => {
    latestPin.current = "";
    setPin("");
    field.current?.focus();
  }, []);
  /** Keeps a refused PIN in the field. The user can correct it with "⌫", or type a new one. */
  const keepRefused = useCallback(() => {
    refusedPin.current = latestPin.current;
  }, []);
  return { pin, change, press, clear, keepRefused, field, read: () => latestPin.current };
}

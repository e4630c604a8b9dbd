import type { TextInput } from "react-native";
import type { OpenKeyboard } from "./openKeyboard.types";

/** The fields for which the keyboard was opened. */
export const unitKeyboardFields: TextInput[] = [];

export const openKeyboard: OpenKeyboard = (field) => {
  unitKeyboardFields.push(field);
  return () => {};
};

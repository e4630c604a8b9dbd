import type { TextInput } from "react-native";

/**
 * Opens the system's keyboard for the focused field in a window that has just been shown. It stays
 * closed for a field that has a keypad of its own. Returns a function that ends this.
 */
export type OpenKeyboard = (field: TextInput) => () => void;

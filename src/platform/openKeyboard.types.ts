import type { TextInput } from "react-native";

/**
 * Opens the system's keyboard for the field that has the focus, in a window that has just been shown. Fields that keep
 * that keyboard closed stay without it. Returns a function that ends this.
 */
export type OpenKeyboard = (field: TextInput) => () => void;

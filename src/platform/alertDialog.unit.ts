import type { ShowSystemAlert } from "./alertDialog.types";

/** null: the app draws its dialogs itself, so that tests can find them. */
export const showSystemAlert: ShowSystemAlert | null = null;

import type { ShowAlertDialog } from "./alertDialog.types";

/** null: the app draws its dialogs itself, so that tests can find them. */
export const showAlertDialog: ShowAlertDialog | null = null;

import type { ShowAlertDialog } from "./alertDialog.types";

/** Null, so that tests see the dialogs in the app. */
export const showAlertDialog: ShowAlertDialog | null = null;

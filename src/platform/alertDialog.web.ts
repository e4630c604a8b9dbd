import type { ShowAlertDialog } from "./alertDialog.types";

/** The platform's own dialog, or null where it has none and the app draws one itself. */
export const showAlertDialog: ShowAlertDialog | null = null;

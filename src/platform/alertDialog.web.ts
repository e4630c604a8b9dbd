import type { ShowAlertDialog } from "./alertDialog.types";

/** null: browsers have no dialog with buttons of one's own, so the app draws it itself. */
export const showAlertDialog: ShowAlertDialog | null = null;

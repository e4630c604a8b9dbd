import type { ShowSystemAlert } from "./alertDialog.types";

/** null: browsers have no dialog with buttons of one's own, so the app draws it itself. */
export const showSystemAlert: ShowSystemAlert | null = null;

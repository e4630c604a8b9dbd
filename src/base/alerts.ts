import { showAlertDialog } from "../platform/alertDialog";
import type { AlertButton, AlertContent, AlertOptions } from "../platform/alertDialog.types";
import { tr } from "./i18n/lookup";
import { callListener, createListeners, type Unsubscribe } from "./listeners";

export type { AlertButton } from "../platform/alertDialog.types";

/** A dialog that the app draws itself. */
export type AppAlert = AlertContent;

let current: AppAlert | null = null;
const waiting: AppAlert[] = [];
const listeners = createListeners<[AppAlert | null]>();

/**
 * Shows a dialog and doesn't wait for the user, whose choice reaches the buttons. One that is open already is
 * answered first.
 */
export function appAlert(
  title: string,
  message?: string,
  buttons?: AlertButton[],
  options?: AlertOptions,
): void {
  const alert: AppAlert = {
    title,
    message: message ?? "",
    buttons: buttons ?? [],
    cancelable: options?.cancelable ?? false,
  };
  if (current) {
    waiting.push(alert);
    return;
  }
  show(alert);
}

export const isAlertOpen = () => current !== null;

function show(alert: AppAlert | null): void {
  current = alert;
  if (!showAlertDialog) listeners.notify(alert);
  else if (alert) showAlertDialog(alert, dismissAppAlert);
}

/** Whether the user chose to go on. */
export function askToGoOn(title: string, message: string, go: string): Promise<boolean> {
  return new Promise((resolve) =>
    appAlert(title, message, [
      { text: tr("cm_cancel"), style: "cancel", onPress: () => resolve(false) },
      { text: go, onPress: () => resolve(true) },
    ]),
  );
}

/** The listener hears the current alert at once, and each one that takes its place. */
export function subscribeAppAlert(listener: (alert: AppAlert | null) => void): Unsubscribe {
  const unsubscribe = listeners.subscribe(listener);
  callListener(listener, showAlertDialog ? null : current);
  return unsubscribe;
}

/** The next alert that waits takes the place of the current one. */
export function dismissAppAlert(): void {
  show(waiting.shift() ?? null);
}

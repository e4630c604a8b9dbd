import { showSystemAlert } from "../platform/alertDialog";
import type { AlertButton, AlertContent, AlertOptions } from "../platform/alertDialog.types";
import { tr } from "./i18n/lookup";
import { callListener, createListeners, type Unsubscribe } from "./listeners";

export type { AlertButton } from "../platform/alertDialog.types";

/** The content of a dialog. */
export type AppAlert = AlertContent;

let currentAlert: AppAlert | null = null;
const queuedAlerts: AppAlert[] = [];
const listeners = createListeners<[AppAlert | null]>();

/**
 * Shows a dialog and returns immediately. When the user presses a button, its `onPress` is called.
 * If they dismiss a cancelable dialog, nothing is called. If a dialog is open already, the new one
 * is shown after it.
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
  if (currentAlert) {
    queuedAlerts.push(alert);
    return;
  }
  showAlert(alert);
}

export const isAlertOpen = () => currentAlert !== null;

function showAlert(alert: AppAlert | null): void {
  currentAlert = alert;
  if (!showSystemAlert) listeners.notify(alert);
  else if (alert) showSystemAlert(alert, dismissAppAlert);
}

/**
 * Asks the user for a confirmation. Resolves to true if they press the button with the text `go`.
 */
export function askForConfirmation(title: string, message: string, go: string): Promise<boolean> {
  return new Promise((resolve) =>
    appAlert(title, message, [
      { text: tr("cm_cancel"), style: "cancel", onPress: () => resolve(false) },
      { text: go, onPress: () => resolve(true) },
    ]),
  );
}

/**
 * Calls the listener now, and whenever a dialog opens or closes. It gets the open dialog; null if
 * none is open. On Android, where the system shows the dialogs, the listener is called only once,
 * with null.
 */
export function subscribeAppAlert(listener: (alert: AppAlert | null) => void): Unsubscribe {
  const unsubscribe = listeners.subscribe(listener);
  callListener(listener, showSystemAlert ? null : currentAlert);
  return unsubscribe;
}

/**
 * Call it when the user has answered or dismissed the open dialog. Shows the next dialog, if any.
 * In browsers, this also removes the open one from the screen; on Android, the system has already
 * closed it.
 */
export function dismissAppAlert(): void {
  showAlert(queuedAlerts.shift() ?? null);
}

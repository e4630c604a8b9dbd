import { Alert, AppState } from "react-native";
import type { ShowAlertDialog } from "./alertDialog.types";

/**
 * The platform's own dialog, or null where it has none and the app draws one itself. Android shows none while the
 * app is in the background, and may forget an open one there: then it is shown when the app comes back.
 */
export const showAlertDialog: ShowAlertDialog | null = (alert, onClosed) => {
  const { title, message, buttons, cancelable } = alert;
  let shown = 0;
  let isOpen = true;
  const end = () => {
    if (!isOpen) return;
    isOpen = false;
    comingBack.remove();
    onClosed();
  };
  const show = () => {
    shown += 1;
    const own = shown;
    const choices = (buttons.length > 0 ? buttons : [{ text: undefined }]).map((button) => ({
      ...button,
      onPress: () => {
        if (!isOpen) return;
        try {
          button.onPress?.();
        } finally {
          end();
        }
      },
    }));
    // The one that makes way for itself is dismissed too.
    Alert.alert(title, message, choices, { cancelable, onDismiss: () => own === shown && end() });
  };
  const comingBack = AppState.addEventListener("change", (state) => {
    if (state === "active") show();
  });
  show();
};

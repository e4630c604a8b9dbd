import { Alert, AppState } from "react-native";
import type { ShowSystemAlert } from "./alertDialog.types";

/**
 * Shows Android's own dialog. While the app is in the background, Android shows no dialog and may
 * drop an open one. So the dialog is shown again when the app returns.
 */
export const showSystemAlert: ShowSystemAlert | null = (alert, onClosed) => {
  const { title, message, buttons, cancelable } = alert;
  let timesShown = 0;
  let isOpen = true;
  const end = () => {
    if (!isOpen) return;
    isOpen = false;
    appStateSubscription.remove();
    onClosed();
  };
  const show = () => {
    timesShown += 1;
    const ownNumber = timesShown;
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
    // Showing the dialog again dismisses the earlier one, which doesn't count as an answer.
    Alert.alert(title, message, choices, {
      cancelable,
      onDismiss: () => ownNumber === timesShown && end(),
    });
  };
  const appStateSubscription = AppState.addEventListener("change", (state) => {
    if (state === "active") show();
  });
  show();
};

import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import {
  type AlertButton,
  type AppAlert,
  dismissAppAlert,
  subscribeAppAlert,
} from "../base/alerts";
import { AppText } from "./AppText";
import { AppButton } from "./Button";
import { Dialog } from "./Dialog";
import { colors } from "./theme";
import { useLang } from "./useLang";

/**
 * Shows the alerts of `appAlert` as dialogs, one after the other. On Android it stays empty,
 * because the system shows them. The root mounts it once.
 */
export function AppAlertHost() {
  const { t } = useLang();
  const [alert, setAlert] = useState<AppAlert | null>(null);
  useEffect(() => subscribeAppAlert(setAlert), []);
  if (!alert) return null;

  const buttons: AlertButton[] = alert.buttons.length > 0 ? alert.buttons : [{}];
  return (
    <Dialog title={alert.title} onClose={alert.cancelable ? dismissAppAlert : undefined}>
      {alert.message ? (
        <AppText size={15} color={colors.muted} style={styles.message}>
          {alert.message}
        </AppText>
      ) : null}
      <View style={styles.buttons}>
        {buttons.map((button, index) => (
          <AppButton
            // biome-ignore lint/suspicious/noArrayIndexKey: the buttons of an alert never change
            key={index}
            size="md"
            fullWidth={false}
            title={button.text ?? t("cm_close")}
            variant={variantOf(button)}
            onPress={() => runButton(button)}
            style={styles.button}
          />
        ))}
      </View>
    </Dialog>
  );
}

function variantOf({ style }: AlertButton) {
  if (style === "cancel") return "secondary";
  return style === "destructive" ? "danger" : "primary";
}

function runButton(button: AlertButton): void {
  try {
    button.onPress?.();
  } finally {
    dismissAppAlert();
  }
}

const styles = StyleSheet.create({
  message: { marginTop: 8, lineHeight: 22 },
  // Buttons are as wide as their titles need, and wrap onto further rows if there isn't enough
  // room.
  buttons: { flexDirection: "row", flexWrap: "wrap", gap: 12, marginTop: 24 },
  button: { flexGrow: 1 },
});

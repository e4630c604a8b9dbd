import { useEffect, useState } from "react";
import { Modal, StyleSheet, View } from "react-native";
import { type AlertButton, type AppAlert, dismissAppAlert, subscribeAppAlert } from "../lib/alerts";
import { AppText } from "./AppText";
import { AppButton } from "./Button";
import { colors, radius } from "./theme";
import { useLang } from "./useLang";

/** Draws the alerts that the platform has no dialog for. The root mounts it once. */
export function AppAlertHost() {
  const { t } = useLang();
  const [alert, setAlert] = useState<AppAlert | null>(null);
  useEffect(() => subscribeAppAlert(setAlert), []);
  if (!alert) return null;

  const buttons: AlertButton[] = alert.buttons.length > 0 ? alert.buttons : [{}];
  return (
    <Modal
      transparent
      visible
      animationType="fade"
      onRequestClose={() => alert.cancelable && dismissAppAlert()}
    >
      <View style={styles.backdrop}>
        <View accessibilityRole="alert" style={styles.dialog}>
          <AppText weight="bold" size={18}>
            {alert.title}
          </AppText>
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
                onPress={() => press(button)}
                style={styles.button}
              />
            ))}
          </View>
        </View>
      </View>
    </Modal>
  );
}

function variantOf({ style }: AlertButton) {
  if (style === "cancel") return "secondary";
  return style === "destructive" ? "danger" : "primary";
}

function press(button: AlertButton): void {
  try {
    button.onPress?.();
  } finally {
    dismissAppAlert();
  }
}

const styles = StyleSheet.create({
  backdrop: {
    flex: 1,
    alignItems: "center",
    justifyContent: "center",
    padding: 24,
    backgroundColor: "rgba(16, 24, 69, 0.55)",
  },
  dialog: {
    width: "100%",
    maxWidth: 420,
    padding: 24,
    borderRadius: radius.xl,
    backgroundColor: colors.card,
  },
  message: { marginTop: 8, lineHeight: 22 },
  buttons: { flexDirection: "row", gap: 12, marginTop: 8 },
  button: { flex: 1 },
});

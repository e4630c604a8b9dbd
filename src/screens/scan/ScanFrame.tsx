import { useIsFocused } from "@react-navigation/native";
import { StyleSheet, View } from "react-native";
import { camera } from "../../platform/camera";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { QrCodeIcon } from "../../ui/icons";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type ScanFrameProps = {
  hint: string;
  isCameraOn: boolean;
  onToggle: () => void;
  onCode: (code: string) => void;
};

/** Shows the camera's picture, or an icon while the camera is off. */
export function ScanFrame({ hint, isCameraOn, onToggle, onCode }: ScanFrameProps) {
  const { t } = useLang();
  const wide = useIsWide();
  // Turns the camera off while another screen is open above this one.
  const isFocused = useIsFocused();
  return (
    <View style={[styles.all, wide && styles.wide]}>
      <View style={[styles.frame, wide && styles.large]}>
        {isCameraOn && isFocused ? (
          <camera.QrView onCode={onCode} />
        ) : (
          <View style={styles.still}>
            <QrCodeIcon size={wide ? 160 : 88} color={colors.navyTint} />
          </View>
        )}
      </View>
      <View>
        <AppText
          accessibilityRole="header"
          weight="bold"
          size={wide ? 20 : 17}
          style={styles.centred}
        >
          {t("scan_frame_title")}
        </AppText>
        <AppText size={wide ? 16 : 14} color={colors.muted} style={[styles.centred, styles.hint]}>
          {hint}
        </AppText>
      </View>
      <AppButton
        variant="secondary"
        size="md"
        fullWidth={false}
        title={t(isCameraOn ? "scan_camera_off" : "scan_camera_on")}
        onPress={onToggle}
        style={styles.button}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  all: { alignItems: "center", gap: 12 },
  wide: { flexGrow: 1, flexShrink: 1, justifyContent: "center", gap: 16, padding: 24 },
  frame: {
    overflow: "hidden",
    width: "100%",
    height: 200,
    borderRadius: radius.xl,
    backgroundColor: colors.navyDark,
  },
  // Takes the height that the rest of the screen leaves free.
  large: { flexGrow: 1, flexBasis: 200, height: "auto", maxWidth: 560, maxHeight: 420 },
  still: { flex: 1, alignItems: "center", justifyContent: "center" },
  centred: { textAlign: "center" },
  // Always as high as two lines, so that nothing below moves when another kind of code is chosen.
  hint: { minHeight: 40, marginTop: 4, lineHeight: 20 },
  button: { minWidth: 200 },
});

/*
 * Shows the photo of a slip in a titled panel, with buttons to take or pick one. The panel keeps
 * no state of its own: the photo, the error and the actions all come in through `slip`, and a
 * press only calls one of those actions. The new photo or error then arrives with the next render.
 * While the photo is an empty text, a hint stands in place of the picture and its delete button.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ErrorRow } from "../../ui/ErrorRow";
import { Camera, ImageIcon } from "../../ui/icons";
import { Panel } from "../../ui/Panel";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { EntryPhoto } from "./EntryPhoto";
import type { SlipPhotoState } from "./useSlipPhoto";

type SlipPanelProps = { slip: SlipPhotoState; isSmall?: boolean; style?: StyleProp<ViewStyle> };

export function SlipPanel({ slip, ...panel }: SlipPanelProps) {
  const { t } = useLang();
  const { photo, error, take, pick, clear } = slip;
  // `as const` keeps "secondary" a literal type instead of widening it to string, so the object
  // can be spread into both buttons.
  const buttonProps = { variant: "secondary", fullWidth: false, style: styles.button } as const;
  return (
    <Panel {...panel} title={t("petty.photo")}>
      {photo ? (
        <View style={styles.row}>
          <EntryPhoto uri={photo} label={t("petty.photo")} size={96} />
          <AppButton
            variant="danger"
            fullWidth={false}
            title={t("common.delete")}
            onPress={clear}
            style={styles.remove}
          />
        </View>
      ) : (
        <AppText color={colors.muted}>{t("petty.photoHint")}</AppText>
      )}
      <View style={styles.row}>
        <AppButton
          {...buttonProps}
          icon={Camera}
          title={t("petty.camera")}
          onPress={() => void take()}
        />
        <AppButton
          {...buttonProps}
          icon={ImageIcon}
          title={t("petty.gallery")}
          onPress={() => void pick()}
        />
      </View>
      {error ? <ErrorRow text={error} /> : null}
    </Panel>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 8 },
  button: { flex: 1, height: 48 },
  remove: { height: 48, paddingHorizontal: 16 },
});

import { StyleSheet } from "react-native";
import { AppButton } from "../../ui/Button";
import { useTapCover } from "../../ui/TapCover";
import { useLang } from "../../ui/useLang";

type EditorButtonsProps = { voidTitle: string; onVoid: () => void; onSave: () => void };

/** The end of an editor for a line: give the dish up, or keep what was changed. */
export function EditorButtons({ voidTitle, onVoid, onSave }: EditorButtonsProps) {
  const { t } = useLang();
  // Below the editor, other dishes move up to where it was.
  useTapCover();
  return (
    <>
      <AppButton
        variant="danger"
        fullWidth={false}
        title={voidTitle}
        onPress={onVoid}
        style={styles.button}
      />
      <AppButton
        variant="navy"
        fullWidth={false}
        title={t("save")}
        onPress={onSave}
        style={styles.button}
      />
    </>
  );
}

const styles = StyleSheet.create({ button: { flex: 1, height: 48, borderRadius: 12 } });

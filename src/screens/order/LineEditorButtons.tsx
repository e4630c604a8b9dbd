import { StyleSheet } from "react-native";
import { AppButton } from "../../ui/Button";
import { useDoubleTapGuard } from "../../ui/DoubleTapGuard";
import { useLang } from "../../ui/useLang";

type LineEditorButtonsProps = { voidTitle: string; onVoid: () => void; onSave: () => void };

/** The two buttons below a line's editor: void the dish, or save the changes. */
export function LineEditorButtons({ voidTitle, onVoid, onSave }: LineEditorButtonsProps) {
  const { t } = useLang();
  // When the editor opens or closes, other dishes move under the finger. So taps at the place of
  // the last tap are blocked for a moment.
  useDoubleTapGuard();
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

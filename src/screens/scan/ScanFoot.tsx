/*
 * Renders the foot of the scan screen: the code, its description, and two buttons that pass their
 * presses to the caller. It holds no state, so the caller decides when a result is shown and what
 * rescanning or using the code does.
 */
import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { MoneyText } from "../../ui/Money";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type ScanFootProps = {
  /**
   * An empty string is shown as "-".
   */
  code: string;
  /**
   * Left out when it is exactly the same as `code`, so that a code with no text of its own doesn't
   * appear twice.
   */
  description: string;
  onScanAgain: () => void;
  onUse: () => void;
};

/** Shows the scanned or checked code, with a button that uses it. */
export function ScanFoot({ code, description, onScanAgain, onUse }: ScanFootProps) {
  const { t } = useLang();
  return (
    <Foot>
      <View style={styles.words}>
        <AppText weight="bold" size={20} color={colors.white} numberOfLines={1}>
          {code || "-"}
        </AppText>
        {description === code ? null : (
          <MoneyText text={description} size={15} color={colors.navyTint} numberOfLines={2} />
        )}
      </View>
      <View style={styles.row}>
        <AppButton
          variant="onNavy"
          fullWidth={false}
          title={t("scan_rescan")}
          onPress={onScanAgain}
          style={styles.again}
        />
        <AppButton
          size="xl"
          fullWidth={false}
          title={t("scan_use")}
          onPress={onUse}
          style={styles.use}
        />
      </View>
    </Foot>
  );
}

const styles = StyleSheet.create({
  words: { gap: 2, paddingHorizontal: 4 },
  row: { flexDirection: "row", gap: 8 },
  again: { height: 64, width: 120 },
  use: { flex: 1 },
});

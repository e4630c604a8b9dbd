/*
 * Shows the result of building a test document: its text, the beginning of its bytes in hex, and a
 * button that shares the text without the hex. Nothing is printed from here; `StationCard` makes
 * the preview before it sends the test.
 */
import { StyleSheet } from "react-native";
import { shareReceipt } from "../../shop/printing/shareReceipt";
import type { TestPreview } from "../../shop/printing/testPrint";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { PrinterSection } from "./PrinterSection";

/** Shows how a test print should look on paper. */
export function TestPrintPreview({ preview }: { preview: TestPreview }) {
  const { t } = useLang();
  // A narrow screen gets size 11 instead of 12, which makes each line about 8% shorter.
  const wide = useIsWide();
  return (
    <PrinterSection title={preview.name}>
      <AppText size={wide ? 12 : 11} style={styles.text}>
        {preview.text}
      </AppText>
      <AppText size={12} color={colors.muted} numberOfLines={2}>
        {preview.hex}
      </AppText>
      <AppButton
        size="md"
        variant="secondary"
        title={t("printers.sharePreview")}
        onPress={() => shareReceipt(preview.text)}
        style={styles.button}
      />
    </PrinterSection>
  );
}

/**
 * Letters of equal width keep columns aligned that were padded with spaces.
 */
const styles = StyleSheet.create({
  // Small enough for 48 characters of equal width in a line.
  text: {
    padding: 8,
    borderRadius: radius.sm,
    backgroundColor: colors.bg,
    fontFamily: "monospace",
    lineHeight: 17,
  },
  button: { height: 48 },
});

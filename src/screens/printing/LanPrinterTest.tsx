/*
 * Lets the user type the host and port of a network printer and try to reach it. The caller owns
 * the address, so each keystroke goes up through onChange, while the outcome of the test is kept
 * here. A test first checks the form of the address, then shows that it is calling, and finally
 * replaces this with the answer.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import {
  formatLanAddress,
  type LanAddress,
  parseLanAddress,
  testLan,
} from "../../shop/printing/lanTest";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { AppInput } from "../../ui/Input";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { PrinterSection } from "./PrinterSection";

/**
 * Shown in the empty fields as an example of what to type. The port is a string, like the text of
 * its field.
 */
export const DEFAULT_LAN_ADDRESS: LanAddress = { host: "192.168.1.50", port: "9100" };

type LanPrinterTestProps = { lan: LanAddress; onChange: (lan: LanAddress) => void };

/** Tests the connection to a network printer, before a station gets its address. */
export function LanPrinterTest({ lan, onChange }: LanPrinterTestProps) {
  const { t } = useLang();
  // No line is shown while the text is empty. The cast widens the type of the first color, so that
  // the other colors can be set later.
  const [result, setResult] = useState({ text: "", color: colors.text as string });

  const test = async () => {
    const target = parseLanAddress(lan);
    // An address that can't be parsed ends the test here, before any connection is tried.
    if (!target) return setResult({ text: t("printers.lanInvalid"), color: colors.red });
    const calling = fillPlaceholders(t("printers.lanCalling"), { x: formatLanAddress(lan) });
    // Set before the wait, since reaching a printer can take a while. It also replaces the result
    // of an earlier test.
    setResult({ text: calling, color: colors.muted });
    const { isReached, message } = await testLan(target);
    // The text comes from testLan as it is, for success and failure alike. Only the color is
    // chosen here.
    setResult({ text: message, color: isReached ? colors.greenDark : colors.red });
  };
  // "as const" is needed because autoCapitalize accepts certain words only, not any string.
  const fieldProps = {
    autoCapitalize: "none",
    autoCorrect: false,
    boxStyle: styles.field,
  } as const;

  return (
    <PrinterSection title={t("printers.lanTitle")} detail={t("printers.lanSub")}>
      <View style={styles.fields}>
        <View style={styles.host}>
          <AppInput
            {...fieldProps}
            accessibilityLabel="IP"
            placeholder={DEFAULT_LAN_ADDRESS.host}
            value={lan.host}
            onChangeText={(host) => onChange({ ...lan, host })}
          />
        </View>
        <View style={styles.port}>
          <AppInput
            {...fieldProps}
            accessibilityLabel="Port"
            placeholder={DEFAULT_LAN_ADDRESS.port}
            inputMode="numeric"
            value={lan.port}
            onChangeText={(port) => onChange({ ...lan, port })}
          />
        </View>
      </View>
      <AppButton
        size="md"
        variant="secondary"
        title={t("printers.testLan")}
        onPress={test}
        style={styles.button}
      />
      {result.text ? (
        <AppText
          accessibilityLiveRegion="polite"
          weight="medium"
          color={result.color}
          style={styles.result}
        >
          {result.text}
        </AppText>
      ) : null}
    </PrinterSection>
  );
}

const styles = StyleSheet.create({
  fields: { flexDirection: "row", gap: 8 },
  host: { flex: 1 },
  port: { width: 84 },
  field: { height: 48, paddingHorizontal: 14 },
  button: { height: 48 },
  result: { lineHeight: 20 },
});

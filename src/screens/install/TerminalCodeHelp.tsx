/*
 * Shows a link that opens and closes a panel with a drawing and three lines of help. Whether the
 * panel is open is local state, so it is closed again whenever the component is mounted anew. The
 * closed panel isn't rendered at all, rather than hidden, and the three text keys also serve as
 * React keys.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { TextLink } from "../../ui/TextLink";
import { useLang } from "../../ui/useLang";
import { setupPanelStyle } from "../terminal/setupPanelStyle";
import { BackOfficeArt } from "./art/BackOfficeArt";

/** Explains where to find a terminal's code. */
export function TerminalCodeHelp() {
  const { t } = useLang();
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <TextLink
        title={`${t("inst_no_qr")} ›`}
        onPress={() => setIsOpen(!isOpen)}
        style={styles.link}
      />
      {isOpen ? (
        <View style={[setupPanelStyle, styles.card]}>
          <BackOfficeArt height={170} />
          {(["inst_help1", "inst_help2", "inst_help3"] as const).map((key) => (
            <AppText key={key} size={15} style={styles.line}>
              {t(key)}
            </AppText>
          ))}
        </View>
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  link: { alignSelf: "center", marginTop: 12 },
  card: { gap: 8, marginTop: 8 },
  line: { lineHeight: 22 },
});

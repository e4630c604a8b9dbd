/*
 * Lays out the scan screen: a camera frame, a form for typing the code, and a foot for the result.
 * The state and the decisions are in `useQrScan`; this code draws what the hook returns and passes
 * scanned codes, typed text and presses back to it. Once the hook reports a result, the foot
 * appears, with the ways to use the code or scan again.
 */
import { StyleSheet, View } from "react-native";
import type { TextKey } from "../../base/i18n/lookup";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ChoiceGrid } from "../../ui/ChoiceGrid";
import { AppInput } from "../../ui/Input";
import { NoticeBand } from "../../ui/NoticeBand";
import { Screen } from "../../ui/Screen";
import { ScreenWithSideColumn, ScrollColumn } from "../../ui/ScreenWithSideColumn";
import { colors, rp, useHasSideColumn } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { goBack } from "../navigation";
import { ScanFoot } from "./ScanFoot";
import { ScanFrame } from "./ScanFrame";
import { type ScanTab, useQrScan } from "./useQrScan";

/**
 * `name` and `hint` are text keys that go through `t`, while `example` is shown as it stands, as
 * the field's placeholder. The order here is also the order of the choices in the grid. A new
 * `ScanTab` needs an entry, or the type check fails.
 */
const TABS: Readonly<Record<ScanTab, { name: TextKey; hint: TextKey; example: string }>> = {
  claim: { name: "scan_tab_claim", hint: "scan_hint_claim", example: "TRM-XXXX-XXXX" },
  qel: { name: "scan_tab_qel", hint: "scan_hint_qel", example: "TMB-XXXXX" },
  member: { name: "scan_tab_member", hint: "scan_hint_member", example: "MBR-XXXX" },
  voucher: { name: "scan_tab_voucher", hint: "scan_hint_voucher", example: "VC-XXXX" },
};

/** Scans a code, or lets the cashier type it, and opens the screen where the code is used. */
export function QrScanScreen() {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const scan = useQrScan();
  const { tab, typed, code, match, hasResult, message } = scan;
  const { name, hint, example } = TABS[tab];

  // Builds the foot's description. A voucher gives the lead text, followed by amount and label if
  // there is a match. On the other tabs, code "T-5" with the label "Table 5" gives "T-5 - Table
  // 5"; without a match the code stands alone, and without a code there is a "-".
  const describe = () => {
    if (tab === "voucher") {
      const lead = t("scan_desc_voucher_pre");
      return match ? `${lead}${rp(match.amount)} - ${match.label}` : lead;
    }
    return match ? `${code} - ${match.label}` : code || "-";
  };
  // Kept as a value, like `entry`, because its place in the tree depends on whether there is a
  // side column.
  const frame = (
    <ScanFrame
      hint={t(hint)}
      isCameraOn={scan.isCameraOn}
      onToggle={scan.toggleCamera}
      onCode={scan.takeCode}
    />
  );
  // For a member scan the grid is left out, so the tab can't be changed by hand. `Object.entries`
  // gives its keys as plain strings, hence the cast to `ScanTab`. The keyboard's search key and
  // the button both run `scan.check`.
  const entry = (
    <>
      {scan.isForMember ? null : (
        <ChoiceGrid
          perRow={2}
          options={Object.entries(TABS).map(([value, each]) => ({ value, label: t(each.name) }))}
          value={tab}
          onChange={(value) => scan.choose(value as ScanTab)}
        />
      )}
      <AppText color={colors.muted}>
        {t("scan_manual_pre") + t(name) + t("scan_manual_post")}
      </AppText>
      <View style={styles.row}>
        <View style={styles.field}>
          <AppInput
            accessibilityLabel={t(name)}
            placeholder={example}
            autoCapitalize="characters"
            autoCorrect={false}
            value={typed}
            onChangeText={scan.enter}
            returnKeyType="search"
            submitBehavior="blurAndSubmit"
            onSubmitEditing={scan.check}
            boxStyle={styles.box}
          />
        </View>
        <AppButton
          variant="navy"
          size="md"
          fullWidth={false}
          title={t("scan_check")}
          onPress={scan.check}
          style={styles.check}
        />
      </View>
      {message ? <NoticeBand tone="red" text={message} /> : null}
      {hasResult ? null : <AppText color={colors.muted}>{t("scan_empty")}</AppText>}
    </>
  );
  // Without a result there is no foot, and `entry` shows its `scan_empty` text instead.
  const foot = hasResult ? (
    <ScanFoot code={code} description={describe()} onScanAgain={scan.scanAgain} onUse={scan.use} />
  ) : null;

  // Without a side column, the frame and the form scroll together, while the foot is passed
  // separately in both layouts.
  return (
    <Screen title={t("scan_title")} sub={t("scan_camera_manual")} onBack={goBack}>
      <ScreenWithSideColumn paper={entry} foot={foot}>
        {hasSideColumn ? (
          frame
        ) : (
          <ScrollColumn>
            {frame}
            {entry}
          </ScrollColumn>
        )}
      </ScreenWithSideColumn>
    </Screen>
  );
}

/**
 * The field takes the width that the button leaves, and both are 48 high, so their edges line up.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: 8 },
  field: { flex: 1 },
  box: { height: 48, paddingHorizontal: 14 },
  check: { height: 48, minWidth: 112 },
});

import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { Check } from "../../ui/icons";
import { Panel } from "../../ui/Panel";
import { SideColumn } from "../../ui/SideColumn";
import { ScrollView } from "../../ui/scrolling";
import { TotalRow } from "../../ui/TotalRow";
import { colors, useHasSideColumn } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openCashierScreen } from "../navigation";
import { TOP_UP_METHODS, type TopUpMethod } from "./TopUpFields";

type TopUpDoneProps = {
  /** The member's name and id. */
  who: string;
  amount: number;
  method: TopUpMethod;
  before: number;
  after: number;
  onReturn: () => void;
};

/** Shown after a top-up of a member's deposit. The backend may not have the top-up yet. */
export function TopUpDone({ who, amount, method, before, after, onReturn }: TopUpDoneProps) {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const status = (
    <View style={styles.status}>
      <View style={styles.sign}>
        <Check size={40} color={colors.white} />
      </View>
      <AppText accessibilityRole="header" weight="bold" size={26} style={styles.centred}>
        {t("top_success")}
      </AppText>
      <AppText size={15} color={colors.muted} style={styles.centred}>
        {who}
      </AppText>
    </View>
  );
  const rows = (
    <>
      <TotalRow label={t("top_amount")} amount={amount} />
      <TotalRow label={t("top_method")} amount={t(TOP_UP_METHODS[method])} />
      <View style={styles.divider} />
      <TotalRow label={t("top_balance_before")} amount={before} />
      <TotalRow strong label={t("top_balance_after")} amount={after} />
    </>
  );
  const hint = (
    <AppText color={colors.muted} style={styles.centred}>
      {t("top_queued")}
    </AppText>
  );
  const foot = (
    <Foot label={t("top_balance_after")} amount={after}>
      <View style={styles.buttons}>
        <AppButton
          variant="onNavy"
          fullWidth={false}
          title={t("top_new_order")}
          onPress={openCashierScreen}
          textStyle={styles.newOrderText}
          style={styles.newOrder}
        />
        <AppButton
          size="xl"
          fullWidth={false}
          title={t("top_back_member")}
          onPress={onReturn}
          style={styles.return}
        />
      </View>
    </Foot>
  );
  if (hasSideColumn) {
    return (
      <View style={styles.columns}>
        <View style={styles.middle}>
          {status}
          {hint}
        </View>
        <SideColumn foot={foot}>{rows}</SideColumn>
      </View>
    );
  }
  return (
    <>
      <ScrollView contentContainerStyle={styles.content}>
        {status}
        <Panel>{rows}</Panel>
        {hint}
      </ScrollView>
      {foot}
    </>
  );
}

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: "row" },
  middle: { flex: 1, justifyContent: "center", gap: 24, padding: 24 },
  content: { gap: 20, padding: 12, paddingTop: 32 },
  status: { alignItems: "center", gap: 4 },
  sign: {
    alignItems: "center",
    justifyContent: "center",
    width: 72,
    height: 72,
    marginBottom: 12,
    borderRadius: 36,
    backgroundColor: colors.greenDark,
  },
  centred: { textAlign: "center" },
  divider: { borderTopWidth: 1, borderStyle: "dashed", borderColor: colors.stroke },
  buttons: { flexDirection: "row", gap: 8 },
  newOrder: { flex: 1, height: 64 },
  newOrderText: { fontSize: 15 },
  return: { flex: 1.8 },
});

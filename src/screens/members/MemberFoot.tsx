import { StyleSheet, TouchableOpacity, View } from "react-native";
import type { MemberEntry } from "../../shop/members/memberList";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot, FootPair } from "../../ui/Foot";
import { X } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { MoneyText } from "../../ui/Money";
import { NoticeBand } from "../../ui/NoticeBand";
import { colors, numGrouping, rp, useHasSideColumn } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type MemberFootProps = {
  member: MemberEntry;
  /** The result of the last action, or why it failed; null if there is none. */
  message: { text: string; tone: "green" | "red" } | null;
  onTopUp: () => void;
  onApply: () => void;
  onClear: () => void;
};

/**
 * The chosen member's deposit and points, with buttons to top up the deposit and to put the member
 * on the bill.
 */
export function MemberFoot({ member, message, onTopUp, onApply, onClear }: MemberFootProps) {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const points = `${numGrouping(member.poin)} ${t("mem_points")}`;
  const buttons = (
    <View style={styles.buttons}>
      <AppButton
        variant="onNavy"
        fullWidth={false}
        title={t("mem_deposit")}
        onPress={onTopUp}
        textStyle={styles.topUpText}
        style={styles.topUp}
      />
      <AppButton
        size="xl"
        fullWidth={false}
        title={t("mem_apply")}
        onPress={onApply}
        style={styles.apply}
      />
    </View>
  );
  return (
    <>
      {message ? <NoticeBand isFlat {...message} /> : null}
      {hasSideColumn ? (
        <Foot label={t("mem_balance")} amount={member.saldo} note={points}>
          {buttons}
        </Foot>
      ) : (
        <Foot>
          <FootPair>
            <View style={styles.head}>
              <View style={styles.words}>
                <AppText weight="semibold" size={17} color={colors.white} numberOfLines={1}>
                  {member.nama}
                </AppText>
                <MoneyText
                  text={joinTexts([rp(member.saldo), points])}
                  size={15}
                  color={colors.navyTint}
                />
              </View>
              <TouchableOpacity
                accessibilityRole="button"
                accessibilityLabel={t("cm_close")}
                onPress={onClear}
                style={styles.clear}
              >
                <X size={22} color={colors.white} />
              </TouchableOpacity>
            </View>
            {buttons}
          </FootPair>
        </Foot>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  buttons: { flexDirection: "row", gap: 8 },
  topUp: { flex: 2, height: 64, paddingHorizontal: 8 },
  topUpText: { fontSize: 15 },
  apply: { flex: 3 },
  head: { flexDirection: "row", alignItems: "center", paddingLeft: 4 },
  words: { flex: 1, gap: 1 },
  clear: { alignItems: "center", justifyContent: "center", width: 44, height: 44 },
});

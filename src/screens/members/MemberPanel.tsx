import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import type { MemberEntry } from "../../shop/members/memberList";
import { AppText } from "../../ui/AppText";
import { EmptyState } from "../../ui/EmptyState";
import { UserRound } from "../../ui/icons";
import { SideColumn } from "../../ui/SideColumn";
import { TotalRow } from "../../ui/TotalRow";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { MemberCard } from "./MemberCard";
import { MemberHistory } from "./MemberHistory";
import { idAndPhone } from "./memberTexts";
import type { MemberDetails } from "./useMemberDetails";

type MemberPanelProps = {
  member: MemberEntry | undefined;
  details: MemberDetails;
  isOnline: boolean;
  foot: ReactNode;
};

/** A tablet's side column with the details of the chosen member. */
export function MemberPanel({ member, details, isOnline, foot }: MemberPanelProps) {
  const { t } = useLang();
  if (!member) {
    return (
      <View style={styles.empty}>
        <EmptyState icon={UserRound} title={t("mem_pick")} text={t("mem_pick_sub")} />
      </View>
    );
  }
  const { serverBalance, history } = details;
  return (
    <SideColumn foot={foot}>
      <MemberCard member={member} />
      <View style={styles.contact}>
        <AppText size={15}>{idAndPhone(member)}</AppText>
        <AppText size={15} color={colors.muted} numberOfLines={1} style={styles.email}>
          {member.email}
        </AppText>
      </View>
      {/* The space is kept until the balance has loaded, so that the history doesn't move. */}
      <View style={styles.balance}>
        {serverBalance === null ? null : (
          <TotalRow label={`${t("mem_erp_balance")}:`} amount={serverBalance} size={14} />
        )}
      </View>
      <MemberHistory lines={history} isOnline={isOnline} />
    </SideColumn>
  );
}

const styles = StyleSheet.create({
  empty: { width: 400, borderLeftWidth: 1, borderColor: colors.line, backgroundColor: colors.card },
  contact: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", gap: 4 },
  email: { flexShrink: 1 },
  balance: { minHeight: 20 },
});

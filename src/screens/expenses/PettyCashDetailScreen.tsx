/*
 * Shows one petty cash entry that arrives complete in the route parameters, so nothing is loaded
 * here except the cashier's name. Approval is followed in local state: the foot button opens
 * ApprovalSheet, and its onApproved callback switches the tag and the foot without touching the
 * route's entry. The facts are built once and go into the side column, or into a panel above the
 * photo when there is none.
 */
import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { holderName } from "../../shop/shifts/staffNames";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot, FootPair } from "../../ui/Foot";
import { MoneyText } from "../../ui/Money";
import { Panel } from "../../ui/Panel";
import { Screen } from "../../ui/Screen";
import { ScreenWithSideColumn, ScrollColumn } from "../../ui/ScreenWithSideColumn";
import { TotalRow } from "../../ui/TotalRow";
import { colors, useHasSideColumn } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { whenLoaded } from "../../ui/whenLoaded";
import { goBack, openRoute, useRouteParams } from "../navigation";
import { ApprovalSheet } from "./ApprovalSheet";
import { ApprovalTag } from "./ApprovalTag";
import { DirectionTag } from "./DirectionTag";
import { EntryPhoto } from "./EntryPhoto";
import { signedAmount } from "./signedAmount";

/** Shows a petty cash entry with the photo of its slip. A supervisor can approve it here. */
export function PettyCashDetailScreen() {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  // A snapshot taken when the screen was opened. Later changes to the stored entry don't reach it.
  const entry = useRouteParams<"PettyCashDetail">();
  const { id, tanggal, keterangan, coa, arus, kasir, photo } = entry;
  // The route's value is only the starting point. After that, onApproved is what changes it, and
  // nothing here sets it back to false.
  const [isApproved, setIsApproved] = useState(entry.disetujui);
  const [isApproving, setIsApproving] = useState(false);
  // Empty until holderName has answered, so the cashier row first shows no value.
  const [cashier, setCashier] = useState("");
  // `kasir` is a user's id if the list opened this screen, and a name if the form did.
  useEffect(() => whenLoaded(holderName(kasir), setCashier), [kasir]);

  // The description label is shared with the form, where it may end in " *"; the pattern cuts that
  // off, so "Description *" reads "Description" here. A star elsewhere in the label stays. The id
  // is shown in full, unlike the shortened one in the list.
  const facts = (
    <>
      <View style={styles.head}>
        <DirectionTag arus={arus} />
        <MoneyText text={signedAmount(entry)} weight="bold" size={34} color={colors.navy} />
        <AppText size={13} color={colors.muted}>
          {[id, tanggal].join(" - ")}
        </AppText>
      </View>
      <TotalRow label={t("petty.desc").replace(/ \*$/, "")} amount={keterangan} />
      <TotalRow label={t("petty.account")} amount={coa} />
      <TotalRow label={t("petty.cashier")} amount={cashier} />
      <View style={styles.state}>
        <AppText size={15} color={colors.muted}>
          {t("petty.status")}
        </AppText>
        <ApprovalTag isApproved={isApproved} />
      </View>
    </>
  );
  // While approval is missing, the approve button is the large one and the way back is the smaller
  // one beside it. Once approved, the way back stands alone as the large primary button. It opens
  // the PettyCash list, whereas the header's goBack returns to the screen before this one, which
  // can also be the page shown after recording.
  const foot = (
    <Foot>
      <FootPair>
        <AppButton
          size={isApproved ? "xl" : "md"}
          variant={isApproved ? "primary" : "onNavy"}
          title={t("petty.backToList")}
          onPress={() => openRoute("PettyCash")}
        />
        {isApproved ? null : (
          <AppButton size="xl" title={t("petty.approveTxn")} onPress={() => setIsApproving(true)} />
        )}
      </FootPair>
    </Foot>
  );
  // The photo panel is shown even without a photo, with a text in its place. The sheet is mounted
  // only while approving, so it starts afresh each time it is opened.
  return (
    <Screen title={t("petty.detailTitle")} onBack={goBack}>
      <ScreenWithSideColumn paper={facts} foot={foot}>
        <ScrollColumn>
          {hasSideColumn ? null : <Panel>{facts}</Panel>}
          <Panel title={t("petty.photo")}>
            {photo ? (
              <EntryPhoto
                isWhole
                uri={photo}
                label={t("petty.photo")}
                size={hasSideColumn ? 480 : 320}
              />
            ) : (
              <AppText size={15} color={colors.muted}>
                {t("petty.noPhoto")}
              </AppText>
            )}
          </Panel>
        </ScrollColumn>
      </ScreenWithSideColumn>
      {isApproving ? (
        <ApprovalSheet
          entryId={id}
          accessKey="petty.approve"
          onApproved={() => setIsApproved(true)}
          onClose={() => setIsApproving(false)}
        />
      ) : null}
    </Screen>
  );
}

const styles = StyleSheet.create({
  head: { alignItems: "flex-start", gap: 4, marginBottom: 8 },
  state: { flexDirection: "row", alignItems: "center", justifyContent: "space-between" },
});

import { useCallback, useEffect, useState } from "react";
import { Keyboard, StyleSheet, View } from "react-native";
import { logAndReturn } from "../../base/failures";
import type { MemberParams } from "../../shop/orders/params";
import { getMemberLookupEnabled } from "../../shop/posConfig/posSettings";
import { hideKeyboardOr } from "../../ui/AboveKeyboard";
import { AppButton } from "../../ui/Button";
import { ConnectionBadge } from "../../ui/ConnectionBadge";
import { Foot } from "../../ui/Foot";
import { UserRoundPlus } from "../../ui/icons";
import { useHasSideColumn, useIsWide } from "../../ui/theme";
import { useConnectivity } from "../../ui/useConnectivity";
import { useLang } from "../../ui/useLang";
import { ScreenWithDrawerMenu } from "../home/ScreenWithDrawerMenu";
import { goBack, useRouteParams } from "../navigation";
import { MemberFoot } from "./MemberFoot";
import { MemberList } from "./MemberList";
import { MemberPanel } from "./MemberPanel";
import { isForBill, openTopUpForm } from "./memberRoutes";
import { useChosenMember } from "./useChosenMember";
import { useMemberSheet } from "./useMemberSheet";
import { useMembers } from "./useMembers";

const NO_PARAMS: MemberParams = {};

/**
 * Lists and searches the merchant's members. From here, staff add a member, top up a deposit, or
 * put a member on a bill.
 */
export function MemberScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const hasSideColumn = useHasSideColumn();
  const params = useRouteParams<"Member">() ?? NO_PARAMS;
  const connectivity = useConnectivity();
  const isOnline = connectivity.online !== false;
  const isLookupOn = useIsMemberLookupOn();
  const [search, setSearch] = useState("");
  const members = useMembers(search, isOnline && isLookupOn);
  const { all, shown, readAgain } = members;
  const chosen = useChosenMember(params, members, isOnline);
  const { member, choose } = chosen;
  const { sheet, busy, hasTypedAmount, open, close } = useMemberSheet({
    member,
    onFullForm: (payer) => openTopUpForm(params, payer),
    onPaidIn: chosen.showPaidIn,
    onSaved: ({ id }) => {
      choose(id);
      readAgain();
    },
  });
  const chooseMember = useCallback(
    (id: string) => {
      if (busy) return;
      hideKeyboardOr(() => {
        Keyboard.dismiss();
        close();
        choose(id);
      }, hasTypedAmount);
    },
    [busy, hasTypedAmount, close, choose],
  );

  const add = () => open("new");
  const addButton = (
    <AppButton
      size="xl"
      icon={UserRoundPlus}
      // While a member is chosen, adding another one isn't the main button.
      variant={hasSideColumn && (member || sheet) ? "navy" : "primary"}
      fullWidth={!hasSideColumn}
      title={t("mem_add_new")}
      onPress={add}
      style={hasSideColumn && styles.add}
    />
  );
  const foot = member ? (
    <MemberFoot
      member={member}
      message={chosen.message}
      onTopUp={() => {
        chosen.forgetMessage();
        open("topUp");
      }}
      onApply={chosen.apply}
      onClear={() => chooseMember("")}
    />
  ) : null;
  const isNobodyFound = all !== null && shown.length === 0 && !members.isSearching;

  return (
    <ScreenWithDrawerMenu
      title={t("mem_title")}
      sub={all ? `${all.length} ${t("mem_registered")}` : undefined}
      onBack={isForBill(params) ? goBack : undefined}
      right={wide ? <ConnectionBadge connectivity={connectivity} /> : undefined}
    >
      <View style={[styles.body, hasSideColumn && styles.columns]}>
        <MemberList
          members={members}
          search={search}
          onSearch={setSearch}
          chosenId={chosen.chosenId}
          onChoose={chooseMember}
          onAdd={add}
          addButton={hasSideColumn ? addButton : null}
          mayLookUp={isLookupOn}
        />
        {hasSideColumn ? (
          (sheet ?? (
            <MemberPanel member={member} details={chosen.details} isOnline={isOnline} foot={foot} />
          ))
        ) : (
          <>
            {isNobodyFound ? <Foot>{addButton}</Foot> : foot}
            {sheet}
          </>
        )}
      </View>
    </ScreenWithDrawerMenu>
  );
}

function useIsMemberLookupOn(): boolean {
  const [isOn, setIsOn] = useState(true);
  useEffect(() => {
    void getMemberLookupEnabled().then(
      setIsOn,
      logAndReturn("read whether members can be looked up"),
    );
  }, []);
  return isOn;
}

const styles = StyleSheet.create({
  body: { flex: 1 },
  columns: { flexDirection: "row" },
  add: { paddingHorizontal: 24 },
});

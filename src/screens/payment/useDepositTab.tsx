import { useEffect, useMemo, useState } from "react";
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { fetchErpDepositBalance } from "../../shop/members/depositBalance";
import {
  loadMemberBalances,
  type MemberBalance,
  readDepositBalance,
} from "../../shop/members/memberBalances";
import { customerIdFromLocalKey, maskMemberName } from "../../shop/members/memberIdentity";
import type { PayParams } from "../../shop/orders/params";
import { AppText } from "../../ui/AppText";
import { AppInput } from "../../ui/Input";
import { joinTexts } from "../../ui/joinTexts";
import { TextLink } from "../../ui/TextLink";
import { colors, rp } from "../../ui/theme";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { useStateFor } from "../../ui/useStateFor";
import { openRoute } from "../navigation";
import { useHasPayMethodTabs } from "./PayMethodTabs";
import { isPaymentDisabled, type PayTabView } from "./payTab";
import type { OngoingPayment } from "./useOngoingPayment";

/**
 * How many members are listed at first on narrow screens, where other ways to pay follow below the
 * list. A chosen member is always listed, too.
 */
const SHORT_LIST_LENGTH = 4;

/**
 * The payment screen's tab for paying from a member's deposit. `params`: the payment screen's route
 * parameters. The tab passes them to the member screen, which returns them with the chosen member.
 */
export function useDepositTab(pay: OngoingPayment, params: PayParams): PayTabView {
  const { t } = useLang();
  const hasSideTabs = useHasPayMethodTabs();
  const { data, readAgain } = useFreshData(loadMemberBalances);
  const [search, setSearch] = useState("");
  const [showsAll, setShowsAll] = useState(false);
  const [chosen, setChosen] = useStateFor<string | null>(params, null);
  const { bill, state, amounts } = pay;
  const { due, collected, remaining, tip } = amounts;
  const { salesNum } = bill;

  // The bill's own member is chosen until the cashier chooses another one.
  const chosenId = chosen ?? bill.guests.memberId;
  const members = useMemo(() => {
    const wanted = search.toLowerCase();
    const isFound = ({ name, id }: MemberBalance) =>
      name.toLowerCase().includes(wanted) || id.toLowerCase().includes(wanted);
    const found = search.trim() === "" ? (data ?? []) : (data ?? []).filter(isFound);
    // Puts the bill's own member first, so that the chosen card is visible in a long list.
    const isOwn = ({ id }: MemberBalance) => id === bill.guests.memberId;
    return [...found.filter(isOwn), ...found.filter((each) => !isOwn(each))];
  }, [data, search, bill.guests.memberId]);
  const isListShortened =
    !hasSideTabs && !showsAll && search.trim() === "" && members.length > SHORT_LIST_LENGTH;
  const member = data?.find(({ id }) => id === chosenId);
  const memberId = member?.id;
  useEffect(() => {
    if (!memberId) return;
    // Gets the balance from the backend, because another till may have used the deposit.
    void fetchErpDepositBalance(memberId).then((backendBalance) => {
      if (backendBalance !== null) readAgain();
    });
  }, [memberId, readAgain]);
  // The sum of the payments from this member's deposit that were added here and aren't saved yet.
  const pendingSum = state.tenders.reduce(
    (sum, tender) => sum + (tender.memberId === chosenId ? tender.amount : 0),
    0,
  );
  const balance = member ? Math.max(0, member.balance - pendingSum) : 0;
  const amount = Math.min(balance, remaining);

  const deduct = async ({ id, name, ...known }: MemberBalance) => {
    const isStillWanted = pay.watch();
    // Gets the balance again, because another till may have used the deposit since it was shown.
    await fetchErpDepositBalance(id);
    const newBalance = (await readDepositBalance(id)) ?? known.balance;
    readAgain();
    const deduction = Math.min(amount, newBalance - pendingSum);
    if (!isStillWanted() || deduction <= 0) return;
    const customerId = customerIdFromLocalKey(id) ?? undefined;
    const payer = { memberId: id, ...(customerId && { customerId }) };
    if (collected + deduction >= due) {
      return pay.book({ method: "deposit", ...payer });
    }
    pay.addTender({ label: `Deposit ${name}`, method: "deposit", amount: deduction, ...payer });
    setChosen("");
  };
  const points = bill.memberPoin === null ? "" : `${t("mem_kr_points")}: ${bill.memberPoin}`;
  return {
    title: t("pay_dep_title"),
    panel: (
      <>
        <AppText weight="medium" color={colors.muted} style={styles.member}>
          {member ? joinTexts([maskMemberName(member.name), points]) : ""}
        </AppText>
        <View style={styles.search}>
          <View style={styles.searchField}>
            <AppInput
              accessibilityLabel={t("pay_dep_search")}
              placeholder={t("pay_dep_search")}
              value={search}
              onChangeText={setSearch}
              boxStyle={styles.field}
            />
          </View>
          <TextLink
            title={`${t("pay_dep_find")} ›`}
            color={colors.blueDark}
            onPress={() =>
              openRoute("Member", {
                ...params,
                ...withoutEmptyFields({ salesNum, tip }),
                from: "Pay",
              })
            }
            style={styles.find}
          />
        </View>
        {data && members.length === 0 ? (
          <AppText color={colors.muted}>{t("pay_dep_empty")}</AppText>
        ) : null}
      </>
    ),
    members: {
      list: isListShortened
        ? members.filter(({ id }, index) => index < SHORT_LIST_LENGTH || id === chosenId)
        : members,
      more: isListShortened ? (
        <TextLink
          title={`${fillPlaceholders(t("pay_dep_all"), { n: members.length })} ›`}
          color={colors.blueDark}
          onPress={() => setShowsAll(true)}
          style={styles.find}
        />
      ) : null,
      chosenId,
      onChoose: ({ id }) => setChosen(id === chosenId ? "" : id),
    },
    hint: member && balance < remaining ? t("pay_dep_short") : "",
    pay: {
      title: member
        ? `${fillPlaceholders(t("pay_dep_use"), { t: rp(amount), n: member.name })} ›`
        : fillPlaceholders(t("pay_dep_pick"), { t: rp(remaining) }),
      disabled: isPaymentDisabled(pay) || amount === 0 || due === 0,
      press: () => {
        if (member && amount > 0) void pay.begin("balance", () => deduct(member));
      },
    },
  };
}

const styles = StyleSheet.create({
  // Keeps the line's space free while it is empty, so that the cards below don't move under the
  // finger.
  member: { minHeight: 20, lineHeight: 20 },
  // The link is beside the field if there is room for both.
  search: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: 10 },
  searchField: { flexGrow: 1, flexShrink: 1, flexBasis: 300 },
  field: { height: 48, paddingHorizontal: 14 },
  find: { alignItems: "flex-start", marginVertical: -6 },
});

/*
 * Joins the voucher list, the code search and the open bill on one screen. `useVouchers` holds the
 * list, the running change and the applied voucher; `useVoucherSearch` holds the typed code and
 * its result. A result is shown in the foot ahead of an applied voucher, so it has to be dropped
 * or finished before the applied one reappears there. Using a listed voucher up goes through the
 * approval prompt first, and the voucher reaches the bill as a parameter of the cashier route.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { rp } from "../../base/money/format";
import { filterVouchers, type VoucherEntry } from "../../shop/vouchers/voucherList";
import { validVoucherMessage } from "../../shop/vouchers/voucherSearch";
import { VOUCHER_STATUSES, type VoucherStatus } from "../../shop/vouchers/voucherStatus";
import { AppText } from "../../ui/AppText";
import { ChipRow } from "../../ui/ChoiceChips";
import { EmptyState } from "../../ui/EmptyState";
import { Ticket } from "../../ui/icons";
import { Screen } from "../../ui/Screen";
import { ScreenWithSideColumn } from "../../ui/ScreenWithSideColumn";
import { FlatList } from "../../ui/scrolling";
import { colors, useHasSideColumn, useHasWideContent } from "../../ui/theme";
import { useConnectivity } from "../../ui/useConnectivity";
import { useLang } from "../../ui/useLang";
import { useSystemBack } from "../../ui/useSystemBack";
import { currentRoute, goBack, openRoute } from "../navigation";
import { ReturnVoucherDialog } from "./ReturnVoucherDialog";
import { useVoucherSearch } from "./useVoucherSearch";
import { useVouchers, voucherKey } from "./useVouchers";
import { VoucherCard } from "./VoucherCard";
import { AppliedVoucherFoot, FoundVoucherFoot } from "./VoucherFoot";
import { VoucherLookup } from "./VoucherLookup";
import { VoucherUseApproval } from "./VoucherUseApproval";
import { VOUCHER_LOOKS } from "./voucherLooks";

/**
 * "semua" exists only as a filter and is no voucher status, so it has no entry in `VOUCHER_LOOKS`
 * and gets its label separately.
 */
type StatusFilter = VoucherStatus | "semua";
const FILTERS: readonly StatusFilter[] = ["semua", ...VOUCHER_STATUSES];

/** Finds vouchers, locks and uses them, and puts one on the open bill. */
export function VoucherScreen() {
  const { t } = useLang();
  // The two layout flags are independent. The first moves the lookup out of the list header into
  // the side column, the second sets the number of card columns.
  const hasSideColumn = useHasSideColumn();
  const hasTwoColumns = useHasWideContent();
  // Only a definite false counts as offline. While the state is still unknown, the screen behaves
  // as if it were online.
  const isOnline = useConnectivity().online !== false;
  const vouchers = useVouchers();
  const { busyKey, applied, toHandOver } = vouchers;
  // The fallback is for searching and filtering. The empty view tests `vouchers.list` itself, so
  // "no vouchers" isn't claimed before the list has loaded.
  const list = vouchers.list ?? [];
  const search = useVoucherSearch(list, isOnline, (voucher) => {
    // Other screens, such as the payment screen, may have an older copy of the bill. So the voucher
    // is only applied while this screen or the cashier screen is open.
    if (!["Voucher", "Cashier"].includes(currentRoute() ?? "")) return false;
    // A bill can only have one voucher, so the former one is given back.
    void vouchers.giveUp();
    // Giving back was started but isn't awaited, so the cashier screen opens without delay.
    openRoute("Cashier", { voucher });
    return true;
  });
  const { result } = search;
  const [status, setStatus] = useState<StatusFilter>("semua");
  const [voucherToUse, setVoucherToUse] = useState<VoucherEntry | null>(null);
  // The dialog also needs `applied`, so it disappears by itself once there is no voucher left to
  // give back.
  const [isReturning, setIsReturning] = useState(false);

  /**
   * Puts the used voucher on the bill. Call it when the cashier goes back from this screen. Returns
   * false if no voucher was used.
   */
  const putVoucherOnBill = () => {
    // The bill uses other field names than the list: a voucher with `kode` "A1" and `nilai` 5000
    // is passed on as `code` "A1" and `amount` 5000.
    const voucher = toHandOver();
    if (!voucher) return false;
    const { kode: code, nilai: amount, jenis: kind } = voucher;
    openRoute("Cashier", { voucher: { code, amount, kind } });
    return true;
  };
  // The system's back action, the header's back button and the foot's button share this function,
  // so a used voucher goes to the bill whichever way the cashier leaves. The header falls back to
  // `goBack` when it returns false.
  useSystemBack(putVoucherOnBill);

  // The status is read from the list and not from the result, so the foot moves on to the next
  // step as soon as the list shows the voucher as locked. It is undefined if the code isn't in the
  // list.
  const found = result ? list.find(({ kode }) => kode === result.kode) : undefined;
  const openUseApproval = (entry: VoucherEntry) => {
    // A card disables its buttons only for its own change. This test also stops the prompt from
    // opening on another card while a change or a search is running.
    if (!busyKey && !search.isBusy) setVoucherToUse(entry);
  };
  const continueWithResult = () => {
    if (!result) return;
    // Results from elsewhere are claimed through the search. A local one takes two presses: the
    // first locks a "tersedia" voucher, and the next finds it "terkunci" and asks for approval. In
    // any other state, or if the list has no such voucher, only the message with its value is
    // shown.
    if (result.source !== "local") void search.claim(result);
    else if (found?.status === "tersedia") {
      search.setNews(null);
      vouchers.lock(found);
    } else if (found?.status === "terkunci") openUseApproval(found);
    else search.setNews(validVoucherMessage(result.kode, rp(result.amount)));
  };

  // The chip and the search text both narrow the list. The count is taken from what remains, so it
  // follows the filters and isn't the total.
  const shown = filterVouchers(list, status, search.filter);
  const count = fillPlaceholders(t("vou_promo_count"), { n: shown.length });
  const lookup = <VoucherLookup search={search} isOnline={isOnline} />;
  const foot = result ? (
    <FoundVoucherFoot
      result={result}
      isLocked={found?.status === "terkunci"}
      disabled={search.isBusy || busyKey !== null}
      onUse={continueWithResult}
      onDrop={search.drop}
    />
  ) : applied ? (
    <AppliedVoucherFoot
      voucher={applied}
      onGiveUp={() => setIsReturning(true)}
      onBack={putVoucherOnBill}
    />
  ) : null;

  return (
    <Screen
      title={t("vou_title")}
      sub={applied ? `${applied.kode} - ${applied.nama}` : count}
      onBack={() => putVoucherOnBill() || goBack()}
    >
      <ScreenWithSideColumn paper={lookup} foot={foot}>
        <FlatList
          // A mounted list can't change its number of columns, so the key mounts a new one.
          key={hasTwoColumns ? "wide" : "narrow"}
          numColumns={hasTwoColumns ? 2 : 1}
          data={shown}
          keyExtractor={voucherKey}
          columnWrapperStyle={hasTwoColumns ? styles.pair : undefined}
          style={styles.list}
          contentContainerStyle={[
            hasSideColumn ? styles.wide : styles.narrow,
            foot && !hasSideColumn ? null : { paddingBottom: 16 },
          ]}
          ListHeaderComponent={
            <View style={styles.head}>
              {hasSideColumn ? null : lookup}
              <ChipRow
                choices={FILTERS}
                labelOf={(each) => t(each === "semua" ? "c_all" : VOUCHER_LOOKS[each].name)}
                chosen={status}
                onChoose={setStatus}
              />
              <View style={styles.title}>
                <AppText accessibilityRole="header" weight="bold" size={15}>
                  {t("vou_promo_list")}
                </AppText>
                <AppText size={13} color={colors.muted}>
                  {count}
                </AppText>
              </View>
            </View>
          }
          ListEmptyComponent={
            vouchers.list && !result ? (
              <EmptyState icon={Ticket} title={t("vou_empty")} text={t("vou_empty_sub")} />
            ) : null
          }
          renderItem={({ item }) => (
            <View style={hasTwoColumns ? styles.half : null}>
              <VoucherCard
                voucher={item}
                isBusy={voucherKey(item) === busyKey}
                onLock={() => vouchers.lock(item)}
                onUnlock={() => vouchers.unlock(item)}
                onBurn={() => openUseApproval(item)}
              />
            </View>
          )}
        />
      </ScreenWithSideColumn>
      {voucherToUse ? (
        <VoucherUseApproval
          voucher={voucherToUse}
          onApproved={() => {
            // Setting the state closes the prompt at the next render. `voucherToUse` keeps its
            // value within this callback, so the voucher can still be passed to `burn` below.
            setVoucherToUse(null);
            search.forget();
            vouchers.burn(voucherToUse);
          }}
          onClose={() => setVoucherToUse(null)}
        />
      ) : null}
      {isReturning && applied ? (
        <ReturnVoucherDialog
          voucher={applied}
          onKeep={() => setIsReturning(false)}
          onGiveUp={async () => {
            // The dialog closes only after this has finished. If it fails, the next line isn't
            // reached and the dialog stays open.
            await vouchers.giveUp();
            setIsReturning(false);
          }}
        />
      ) : null}
    </Screen>
  );
}

/**
 * The row's margins of -8 cancel the outer padding of the half-width cells, which leaves 16
 * between the cards and keeps their outer edges level with the header. In a content width of 968,
 * the row is 984, each cell 492 and each card 476, and 476 + 16 + 476 is 968 again.
 */
const styles = StyleSheet.create({
  list: { flex: 1 },
  wide: { flexGrow: 1, gap: 12, padding: 16, paddingTop: 8 },
  narrow: { flexGrow: 1, gap: 8, padding: 12, paddingTop: 8 },
  head: { gap: 8 },
  title: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", gap: 12 },
  pair: { marginHorizontal: -8 },
  half: { width: "50%", paddingHorizontal: 8 },
});

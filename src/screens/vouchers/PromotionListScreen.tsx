/*
 * Filters the loaded promotions by tag and search text, and checks the chosen one before it goes
 * on the bill. A press on a card first compares the minimum spend with the subtotal, and only then
 * asks `checkPromotionForBill`. The outcome is either a warning below the list or a move to the
 * screen named by `returnTo`, carrying the voucher and the bill's other parameters.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { PromotionListParams } from "../../shop/orders/params";
import { checkPromotionForBill, tooLowText } from "../../shop/vouchers/checkPromotionForBill";
import type { PromoItem } from "../../shop/vouchers/promotionList";
import { ChipRow } from "../../ui/ChoiceChips";
import { EmptyState } from "../../ui/EmptyState";
import { CloudOff, Ticket } from "../../ui/icons";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { NoticeBand } from "../../ui/NoticeBand";
import { Screen } from "../../ui/Screen";
import { SearchField } from "../../ui/SearchField";
import { FlatList } from "../../ui/scrolling";
import { useIsWide, wideCenterLg } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { useRequestSignal } from "../../ui/useRequestSignal";
import { goBack, openRoute, useRouteParams } from "../navigation";
import { PromotionCard } from "./PromotionCard";
import { usePromotions } from "./usePromotions";

/**
 * Shares one state with the real tags, so the filter compares with this value before it compares
 * tags.
 */
const ALL = "Semua";
/**
 * Stands in when the route was opened without parameters, since undefined can't be destructured.
 */
const NO_PARAMS: PromotionListParams = {};

/** Lists the vouchers and promotions that can be put on the bill. */
export function PromotionListScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  // `returnTo` and `subtotal` are used here. Everything else stays in `bill` and is handed back
  // unchanged with the voucher.
  const {
    returnTo = "CartDetail",
    subtotal,
    ...bill
  } = useRouteParams<"PromotionList">() ?? NO_PARAMS;
  const list = usePromotions();
  const [search, setSearch] = useState("");
  const [tag, setTag] = useState(ALL);
  const [warning, setWarning] = useState("");
  // Code of the promotion being checked, or an empty string. It is compared with each card's code,
  // so only the pressed card shows the checking text.
  const [checkedCode, setCheckedCode] = useState("");
  const [, run] = useBusy();
  const nextSignal = useRequestSignal();

  const applyPromotion = (item: PromoItem) =>
    run(async () => {
      // This comparison comes first, so a bill that is too low is refused without the longer
      // check. Setting the warning even when it is empty also removes the one from an earlier
      // attempt.
      const tooLow = tooLowText(item.code, item.minBelanja, subtotal);
      setWarning(tooLow);
      if (tooLow) return;
      setCheckedCode(item.code);
      // Taken before the wait, so that the test after it can tell whether this request was aborted
      // in the meantime.
      const signal = nextSignal();
      const answer = await checkPromotionForBill(item, subtotal);
      // The cashier has left the screen meanwhile, so the promotion isn't applied.
      if (signal.aborted) return;
      setCheckedCode("");
      // A string is the reason for a refusal and is shown as it is. Any other answer is the
      // voucher for the bill.
      if (typeof answer === "string") setWarning(answer);
      else openRoute(returnTo, { ...bill, voucher: answer });
    });

  // `list` is empty-valued until the promotions arrive. The fallback keeps the filtering simple,
  // while the list's empty view still looks at `list` itself to choose between a placeholder and
  // "not found".
  const items = list?.items ?? [];
  // Both sides are lower-cased, so " Hemat " finds the code "HEMAT10". An empty search matches
  // every item, because each string includes the empty string.
  const wanted = search.trim().toLowerCase();
  const shown = items.filter(
    (item) =>
      (tag === ALL || item.tag === tag) &&
      `${item.code} ${item.name} ${item.desc}`.toLowerCase().includes(wanted),
  );
  const columnStyle = wide && wideCenterLg;
  return (
    <Screen
      title={t("promoVoucher")}
      sub={fillPlaceholders(t("promo_count"), { n: shown.length })}
      onBack={goBack}
    >
      <View style={[styles.head, columnStyle]}>
        {list?.source === "fallback" ? (
          <NoticeBand icon={CloudOff} text={t("promo_offline")} />
        ) : null}
        <SearchField label={t("searchPromo")} search={search} onSearch={setSearch} />
        <ChipRow
          choices={[ALL, ...new Set(items.map((item) => item.tag))]}
          labelOf={(each) => each}
          chosen={tag}
          onChoose={setTag}
        />
      </View>
      <FlatList
        // A mounted list can't change its number of columns, so the key mounts a new one.
        key={wide ? "wide" : "narrow"}
        numColumns={wide ? 2 : 1}
        data={shown}
        keyExtractor={({ code }) => code}
        columnWrapperStyle={wide ? styles.pair : undefined}
        style={styles.list}
        contentContainerStyle={[styles.cards, columnStyle]}
        ListEmptyComponent={
          list ? (
            <EmptyState icon={Ticket} title={t("promoNotFound")} />
          ) : (
            <LoadingPlaceholder width="100%" height={172} />
          )
        }
        renderItem={({ item }) => (
          <View style={wide ? styles.half : null}>
            <PromotionCard
              item={item}
              isChecked={item.code === checkedCode}
              onUse={applyPromotion}
            />
          </View>
        )}
      />
      {/* Below the cards, so that they don't move when the warning appears. */}
      {warning ? <NoticeBand isFlat tone="red" text={warning} /> : null}
    </Screen>
  );
}

/**
 * With five cards in two columns, the last row holds one. `maxWidth` keeps that card at half the
 * width, where `flex` alone would stretch it across the row.
 */
const styles = StyleSheet.create({
  head: { gap: 8, padding: 12, paddingBottom: 0 },
  list: { flex: 1 },
  cards: { flexGrow: 1, gap: 12, padding: 12 },
  pair: { gap: 12 },
  half: { flex: 1, maxWidth: "50%" },
});

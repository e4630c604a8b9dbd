import { memo } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { type KitchenMenu, stationOf, ticketTotal } from "../../shop/kitchen/kitchenMenu";
import {
  elapsedOf,
  type KitchenTicket,
  shownMode,
  shownNo,
  tableOf,
} from "../../shop/kitchen/ticket";
import { AppText } from "../../ui/AppText";
import { Money } from "../../ui/Money";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { TicketDish } from "./TicketDish";
import { HEAD_LOOKS, STATION_KEYS, STATUS_KEYS } from "./ticketLook";

type TicketCardProps = {
  ticket: KitchenTicket;
  /** Where another ticket has the same number. */
  till: string;
  menu: KitchenMenu;
  now: number;
  minHeight: number;
  onPress: (id: string) => void;
};

/** To be read from where the cook stands: number, time, and what to make. */
export const TicketCard = memo(function TicketCard(props: TicketCardProps) {
  const { ticket, till, menu, now, minHeight, onPress } = props;
  const { t } = useLang();
  const wide = useIsWide();
  const { id, status, items, time } = ticket;
  const { text: elapsed, isLate } = elapsedOf(ticket, now);
  const { ground, ink } = HEAD_LOOKS[status];
  const sizes = {
    ...(wide ? wideSizes : phoneSizes),
    ...(elapsed.length > HOURLESS && (wide ? wideHours : phoneHours)),
  };
  const facts = [
    [tableOf(ticket) || (till ? "" : shownNo(ticket)), till, shownMode(ticket)],
    [t(STATION_KEYS[stationOf(ticket, menu)]), time],
  ];
  return (
    <TouchableOpacity
      accessibilityRole="button"
      activeOpacity={0.8}
      onPress={() => onPress(id)}
      style={[styles.card, { minHeight }]}
    >
      <View style={[styles.head, wide && styles.headWide, { backgroundColor: ground }]}>
        <View style={[styles.name, wide && styles.nameWide]}>
          <AppText
            weight="bold"
            size={sizes.no}
            color={ink}
            numberOfLines={1}
            style={wide && styles.noWide}
          >
            {shownNo(ticket)}
          </AppText>
          <AppText weight="bold" size={sizes.status} color={ink} numberOfLines={1}>
            {t(STATUS_KEYS[status]).toUpperCase()}
          </AppText>
        </View>
        {elapsed ? (
          <View style={isLate && [styles.late, wide && styles.lateWide]}>
            <AppText weight="bold" size={sizes.elapsed} color={isLate ? colors.red : ink}>
              {isLate ? `${elapsed} !` : elapsed}
            </AppText>
          </View>
        ) : null}
      </View>
      <View style={[styles.body, wide && styles.bodyWide]}>
        <View style={[styles.facts, wide && styles.factsWide]}>
          {facts.map((parts, index) => (
            <AppText
              // biome-ignore lint/suspicious/noArrayIndexKey: their places are all that tells them apart
              key={index}
              size={sizes.facts}
              numberOfLines={1}
              style={styles.fact}
            >
              {parts.filter(Boolean).join(" - ")}
            </AppText>
          ))}
          <Money amount={ticketTotal(ticket, menu)} size={sizes.facts} color={colors.muted} />
        </View>
        {items.map((item, index) => (
          <TicketDish
            // biome-ignore lint/suspicious/noArrayIndexKey: one dish may stand there twice
            key={index}
            item={item}
            size={sizes.dish}
            isServed={status === "Selesai"}
          />
        ))}
      </View>
    </TouchableOpacity>
  );
});

const wideSizes = { no: 38, status: 20, elapsed: 30, facts: 17, dish: 30 };
/** As long as "59 min". With hours before them, the head is full. */
const HOURLESS = 6;
const wideHours = { status: 14, elapsed: 28 };
const phoneHours = { elapsed: 12 };
const phoneSizes = { no: 22, status: 12, elapsed: 15, facts: 13, dish: 16 };

const styles = StyleSheet.create({
  card: {
    flex: 1,
    overflow: "hidden",
    borderWidth: 1,
    borderColor: colors.line,
    borderRadius: radius.xl,
    backgroundColor: colors.card,
  },
  head: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: 4,
    minHeight: 48,
    paddingHorizontal: 10,
  },
  headWide: { height: 56, paddingHorizontal: 16 },
  name: { flexShrink: 1 },
  nameWide: { flexDirection: "row", alignItems: "center", gap: 12 },
  // Beside the hours that guests have waited, the state gives way first: the colour says it too.
  noWide: { flexShrink: 0, maxWidth: "100%" },
  late: { paddingHorizontal: 5, borderRadius: radius.sm, backgroundColor: colors.white },
  lateWide: { marginRight: -6, paddingHorizontal: 10, borderRadius: radius.md },
  body: { gap: 2, padding: 10, paddingTop: 6 },
  // Three dishes with a note each fit into half a tablet, also below the band.
  bodyWide: { gap: 0, padding: 6, paddingTop: 4, paddingHorizontal: 16 },
  facts: { paddingBottom: 4 },
  factsWide: {
    flexDirection: "row",
    // On a low tablet, the price goes below the rest.
    flexWrap: "wrap",
    justifyContent: "space-between",
    columnGap: 12,
    minHeight: 23,
    paddingBottom: 0,
  },
  fact: { flexShrink: 1 },
});

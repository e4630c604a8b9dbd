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
import { STATION_KEYS, TICKET_HEADER_COLORS, TICKET_STATUS_KEYS } from "./ticketLook";

type TicketCardProps = {
  ticket: KitchenTicket;
  /**
   * The code of the till that sold the order, if a ticket of another till has the same number; else
   * empty.
   */
  till: string;
  menu: KitchenMenu;
  now: number;
  minHeight: number;
  /** The factor by which texts are smaller than on a large tablet; at most 1. */
  scale: number;
  onPress: (id: string) => void;
};

/** A kitchen ticket that can be read from a distance: its number, time and dishes. */
export const TicketCard = memo(function TicketCard(props: TicketCardProps) {
  const { ticket, till, menu, now, minHeight, scale, onPress } = props;
  const { t } = useLang();
  const wide = useIsWide();
  const { id, status, items, time } = ticket;
  const { text: elapsed, isLate } = elapsedOf(ticket, now);
  const { ground, ink } = TICKET_HEADER_COLORS[status];
  const hasHours = elapsed.length > MINUTES_TEXT_LENGTH;
  const size = (tablet: number, phone: number) => (wide ? Math.max(phone, tablet * scale) : phone);
  const sizes = {
    no: size(38, 22),
    status: size(hasHours ? 14 : 20, 12),
    elapsed: size(hasHours ? 28 : 30, hasHours ? 12 : 15),
    facts: size(17, 13),
    dish: size(30, 16),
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
      <View
        style={[
          styles.head,
          wide && styles.headWide,
          { paddingHorizontal: size(16, 10), backgroundColor: ground },
        ]}
      >
        <View style={[styles.name, wide && styles.nameWide, { columnGap: size(12, 8) }]}>
          <AppText
            weight="bold"
            size={sizes.no}
            allowFontScaling={false}
            color={ink}
            numberOfLines={1}
            style={wide && styles.lineWide}
          >
            {shownNo(ticket)}
          </AppText>
          <AppText
            weight="bold"
            size={sizes.status}
            color={ink}
            numberOfLines={1}
            style={wide && styles.lineWide}
          >
            {t(TICKET_STATUS_KEYS[status]).toUpperCase()}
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

/** The number of characters in "59 min". A longer text has hours too, and needs a smaller font. */
const MINUTES_TEXT_LENGTH = 6;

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
  },
  headWide: { height: 56 },
  name: { flexShrink: 1 },
  // If there isn't enough room for the status, it wraps and is cut off. The header's colour shows
  // it too.
  nameWide: {
    flexDirection: "row",
    flexWrap: "wrap",
    height: 56,
    overflow: "hidden",
  },
  lineWide: { maxWidth: "100%", lineHeight: 56 },
  late: { paddingHorizontal: 5, borderRadius: radius.sm, backgroundColor: colors.white },
  lateWide: { marginRight: -6, paddingHorizontal: 10, borderRadius: radius.md },
  body: { gap: 2, padding: 10, paddingTop: 6 },
  // Low enough for two rows of tickets with three dishes and notes each, even below a warning.
  bodyWide: { gap: 0, padding: 6, paddingTop: 4, paddingHorizontal: 16 },
  facts: { paddingBottom: 4 },
  factsWide: {
    flexDirection: "row",
    // On a narrow card, the price wraps below the other facts.
    flexWrap: "wrap",
    justifyContent: "space-between",
    columnGap: 12,
    minHeight: 23,
    paddingBottom: 0,
  },
  fact: { flexShrink: 1 },
});

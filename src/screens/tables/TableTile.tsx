import { memo } from "react";
import { StyleSheet, TouchableOpacity, useWindowDimensions, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { TableState } from "../../shop/tables/tableStates";
import { AppText } from "../../ui/AppText";
import { joinTexts } from "../../ui/joinTexts";
import { FittedMoney, fitText } from "../../ui/Money";
import { colors, radius, rp, TABLET_BP } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { TableStateDot } from "./TableStateDot";
import { formatMinutes, seatsText, TABLE_STATE_LOOKS } from "./tableTexts";

type TableTileProps = {
  id: string;
  number: string;
  seats: number;
  state: TableState;
  total: number;
  /**
   * How many minutes the guests have sat there; null if nobody sits there or the time isn't known.
   */
  timer: number | null;
  held: boolean;
  guest: string;
  selected: boolean;
  isLarge: boolean;
  onPress: (id: string) => void;
};

/** The width of each character in a broad name such as "ROOM1", as a part of its font size. */
const CAPITAL_WIDTH = 0.7;

/**
 * A table on the map. Takes only plain values, so that after a refresh only changed tiles are
 * rendered again.
 */
export const TableTile = memo(function TableTile(props: TableTileProps) {
  const { id, number, seats, state, total, timer, held, guest, selected, isLarge, onPress } = props;
  const { t } = useLang();
  const { width } = useWindowDimensions();
  const isPhone = width < TABLET_BP;
  const { key, ground } = TABLE_STATE_LOOKS[state];
  const seatedText =
    timer === null ? "" : fillPlaceholders(t("tbl_timer"), { d: formatMinutes(timer, t) });
  const amount = total > 0 ? rp(total) : "";
  const frameWidth = selected ? 3 : held ? 2 : 0;
  const smallSize = isLarge ? 15 : 12;
  const headHeight = isLarge ? 38 : 26;
  // The width that is left beside the number of seats: on a phone in this window, else in the
  // smallest window with this layout.
  const room = isLarge ? 92 : isPhone ? width / 3 - 67 : 62;
  const largeNumber = fitText(number, isLarge ? 36 : 26, room, CAPITAL_WIDTH);
  // A long name has two small lines, which are as high as a large one. In one line, "VIP (AC)" and
  // "VIP (Smoking)" would both be cut off after "VIP".
  const smallNumberSize = headHeight / 2 - 1;
  const lines = largeNumber.size > smallNumberSize ? 1 : 2;
  const parts = [
    number,
    t(key),
    seatsText(seats, t),
    amount,
    seatedText,
    held && t("tbl_hold"),
    guest,
  ];
  return (
    <TouchableOpacity
      accessibilityRole="button"
      accessibilityLabel={joinTexts(parts, ", ")}
      aria-selected={selected}
      activeOpacity={0.8}
      onPress={() => onPress(id)}
      style={[
        styles.tile,
        { backgroundColor: ground, padding: (isLarge ? 15 : 10) - frameWidth },
        held && styles.held,
        selected && styles.selected,
      ]}
    >
      <View style={[styles.head, { minHeight: headHeight }]}>
        <AppText
          weight="bold"
          size={Math.max(largeNumber.size, smallNumberSize)}
          allowFontScaling={false}
          color={colors.navyDark}
          numberOfLines={lines}
          style={[styles.number, { lineHeight: headHeight / lines }]}
        >
          {number}
        </AppText>
        {/* With the system's larger text, the table's number would have no room. */}
        <AppText size={isLarge ? 15 : isPhone ? 11 : 13} allowFontScaling={false}>
          {seatsText(seats, t)}
        </AppText>
      </View>
      <View style={styles.state}>
        <TableStateDot state={state} />
        <AppText weight="semibold" size={isLarge ? 16 : 14} numberOfLines={1} style={styles.word}>
          {t(key)}
        </AppText>
        {held && isLarge ? (
          <AppText weight="semibold" size={13} style={styles.mark}>
            {t("tbl_hold")}
          </AppText>
        ) : null}
      </View>
      <View style={styles.guests}>
        {amount ? (
          <FittedMoney text={amount} weight="bold" size={isLarge ? 22 : 16} style={styles.amount} />
        ) : null}
        {seatedText ? (
          <AppText size={smallSize} style={isLarge ? null : styles.narrow}>
            {seatedText}
          </AppText>
        ) : null}
        {guest || (held && !isLarge) ? (
          <AppText size={smallSize} numberOfLines={amount || seatedText ? 1 : 2}>
            {held && !isLarge ? (
              <AppText weight="semibold" size={smallSize}>
                {t("tbl_hold") + (guest && " · ")}
              </AppText>
            ) : null}
            {guest}
          </AppText>
        ) : null}
      </View>
    </TouchableOpacity>
  );
});

const styles = StyleSheet.create({
  tile: { flexGrow: 1, borderRadius: radius.lg },
  held: { borderWidth: 2, borderColor: colors.amber },
  selected: { borderWidth: 3, borderColor: colors.navy },
  head: { flexDirection: "row", alignItems: "flex-start", gap: 4 },
  number: { flex: 1 },
  state: { flexDirection: "row", alignItems: "center", gap: 6, minHeight: 20 },
  word: { flex: 1 },
  mark: {
    paddingVertical: 1,
    paddingHorizontal: 6,
    borderRadius: radius.xs,
    borderWidth: 1,
    borderColor: colors.amber,
    backgroundColor: colors.paleAmber,
  },
  // Leaves just enough room for "Timer 1 jam 15 mnt".
  narrow: { marginRight: -8, letterSpacing: -0.1 },
  amount: { alignItems: "flex-start" },
  guests: { flexGrow: 1, justifyContent: "flex-end", gap: 1 },
});

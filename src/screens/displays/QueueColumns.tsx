import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { MAX_BOARD_TICKETS, type QueueLists } from "../../shop/displays/queueLists";
import { shownNo } from "../../shop/kitchen/ticket";
import { tillCodeIfAmbiguous } from "../../shop/sales/ids";
import { AppText } from "../../ui/AppText";
import { fitText } from "../../ui/Money";
import { ScrollView } from "../../ui/scrolling";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useWallLayout } from "./useWallLayout";

type QueueColumnsProps = {
  lists: QueueLists;
  /** How many tickets each list shows at most. The list's heading says how many more there are. */
  most?: number;
};

const SIDE_PADDING = 32;
const HEADING_HEIGHT = 68;
const CALLED_HEIGHT = 120;
const ROW_HEIGHT = 88;
const PREPARING_ROW_HEIGHT = 100;

/**
 * Two lists of queue numbers: orders in preparation, and orders that can be picked up (`ready`).
 * The first number of `ready` is shown largest.
 */
export function QueueColumns({ lists, most = MAX_BOARD_TICKETS }: QueueColumnsProps) {
  const { t } = useLang();
  const wide = useIsWide();
  const { isUpright } = useWallLayout();
  const [room, setRoom] = useState({ width: 1280, height: 728 });
  const { preparing, ready } = lists;
  const [called, ...otherReady] = ready.slice(0, most);
  const listed = [...preparing, ...ready];
  // Shrinks everything until `most` tickets fit, because nobody scrolls on a wall display.
  const fullHeight = HEADING_HEIGHT + CALLED_HEIGHT + Math.ceil((most - 1) / 2) * ROW_HEIGHT;
  const scale = Math.min(1, room.height / (isUpright ? 2 : 1) / fullHeight);
  const width = (isUpright ? room.width : room.width / 2) - 2 * SIDE_PADDING;
  const calledHeight = wide ? CALLED_HEIGHT * scale : 76;
  const numbers = { listed, width: wide ? width / 2 : 110, size: wide ? 80 * scale : 30 };
  const halves = (
    <>
      <View style={[styles.column, wide && styles.half]}>
        <Heading
          text={t("disp_preparing")}
          more={preparing.length - most}
          scale={scale}
          color={colors.muted}
        />
        <Numbers
          {...numbers}
          tickets={preparing.slice(0, most)}
          rowHeight={wide ? PREPARING_ROW_HEIGHT * scale : 48}
          color={colors.muted}
        />
        {preparing.length === 0 ? <NoTickets scale={scale} color={colors.muted} /> : null}
      </View>
      <View style={[styles.column, styles.ready, wide ? styles.half : styles.rest]}>
        <Heading
          text={t("disp_ready")}
          more={ready.length - most}
          scale={scale}
          color={colors.white}
        />
        {called === undefined ? (
          <NoTickets scale={scale} color={colors.white} />
        ) : (
          <View style={[styles.called, { height: calledHeight }]}>
            <Ticket
              listed={listed}
              no={called}
              color={colors.navyDark}
              size={wide ? 124 * scale : 52}
              width={wide ? width : 320}
              height={calledHeight}
            />
          </View>
        )}
        <Numbers
          {...numbers}
          tickets={otherReady}
          rowHeight={wide ? ROW_HEIGHT * scale : 48}
          color={colors.white}
        />
      </View>
    </>
  );
  return wide ? (
    <View
      onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout)}
      style={[styles.halves, !isUpright && styles.beside]}
    >
      {halves}
    </View>
  ) : (
    <ScrollView contentContainerStyle={styles.page}>{halves}</ScrollView>
  );
}

type LookProps = { scale: number; color: string };

/** `more`: how many tickets there is no room for. */
function Heading({ text, more, scale, color }: LookProps & { text: string; more: number }) {
  const wide = useIsWide();
  return (
    <AppText
      accessibilityRole="header"
      weight="semibold"
      size={wide ? 40 * scale : 20}
      color={color}
      style={[
        styles.heading,
        wide ? { height: HEADING_HEIGHT * scale, lineHeight: 76 * scale } : styles.headingOfPhone,
      ]}
    >
      {more > 0 ? `${text} +${more}` : text}
    </AppText>
  );
}

function NoTickets({ scale, color }: LookProps) {
  const { t } = useLang();
  const wide = useIsWide();
  return (
    <AppText size={wide ? 56 * scale : 24} color={color} style={styles.none}>
      {t("disp_empty")}
    </AppText>
  );
}

type NumbersProps = {
  tickets: readonly string[];
  listed: readonly string[];
  size: number;
  /** The width for each number. */
  width: number;
  rowHeight: number;
  color: string;
};

/** Shows the numbers in rows of two on tablets and of three on phones. */
function Numbers({ tickets, rowHeight, width, ...look }: NumbersProps) {
  const wide = useIsWide();
  return (
    <View style={styles.numbers}>
      {tickets.map((ticket) => (
        <View
          key={ticket}
          style={[styles.number, { height: rowHeight, width: wide ? "50%" : "33.3%" }]}
        >
          <Ticket {...look} no={ticket} width={wide ? width * 0.94 : width} height={rowHeight} />
        </View>
      ))}
    </View>
  );
}

type TicketProps = {
  no: string;
  /** All numbers of the two lists. */
  listed: readonly string[];
  color: string;
  size: number;
  width: number;
  height: number;
};

/**
 * A queue number. If two guests have the same number, the till where they ordered is shown below
 * it.
 */
function Ticket({ no, listed, color, size, width, height }: TicketProps) {
  const till = tillCodeIfAmbiguous(no, listed);
  const tillHeight = till ? Math.round(height * 0.3) : 0;
  const numberHeight = height - tillHeight;
  const shown = shownNo({ no });
  return (
    <>
      <AppText
        {...fitText(shown, till ? Math.min(size, numberHeight) : size, width, CHARACTER_WIDTH)}
        weight="bold"
        color={color}
        numberOfLines={1}
        style={{ lineHeight: numberHeight }}
      >
        {shown}
      </AppText>
      {till ? (
        <AppText
          weight="semibold"
          size={Math.round(tillHeight * 0.8)}
          allowFontScaling={false}
          color={color}
          numberOfLines={1}
          style={{ lineHeight: tillHeight }}
        >
          {till}
        </AppText>
      ) : null}
    </>
  );
}

/**
 * The average width of a character, as a part of its font size. Digits are narrower, but a table's
 * name can be shown instead of a number.
 */
const CHARACTER_WIDTH = 0.62;

const styles = StyleSheet.create({
  halves: { flex: 1 },
  beside: { flexDirection: "row" },
  column: { backgroundColor: colors.card, paddingHorizontal: 16, paddingBottom: 16 },
  half: { flex: 1, paddingHorizontal: SIDE_PADDING, paddingBottom: 0, overflow: "hidden" },
  page: { flexGrow: 1 },
  rest: { flexGrow: 1 },
  ready: { backgroundColor: colors.navy },
  heading: { textAlign: "center" },
  headingOfPhone: { paddingVertical: 10 },
  none: { textAlign: "center" },
  called: {
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.xl,
    backgroundColor: colors.orange,
  },
  numbers: { flexDirection: "row", flexWrap: "wrap" },
  number: { alignItems: "center", justifyContent: "center" },
});

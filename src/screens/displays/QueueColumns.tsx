import { ScrollView, StyleSheet, View } from "react-native";
import { BOARD_TICKETS, type QueueLists } from "../../shop/displays/queueLists";
import { shownNo } from "../../shop/kitchen/ticket";
import { tillBeside } from "../../shop/sales/ids";
import { AppText } from "../../ui/AppText";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type QueueColumnsProps = {
  lists: QueueLists;
  /** Something else needs a part of the height. */
  isLow?: boolean;
};

/** The numbers that guests wait for, and those that they can fetch, of which the last called stands out. */
export function QueueColumns({ lists: { preparing, ready }, isLow = false }: QueueColumnsProps) {
  const { t } = useLang();
  const wide = useIsWide();
  const [called, ...others] = ready.slice(0, BOARD_TICKETS);
  const listed = [...preparing, ...ready];
  const calledHeight = wide ? (isLow ? 108 : 120) : 76;
  const size = wide ? (isLow ? 112 : 124) : 52;
  const columns = (
    <>
      <View style={[styles.column, wide && styles.half]}>
        <Heading text={t("disp_preparing")} count={preparing.length} color={colors.muted} />
        <Numbers
          listed={listed}
          tickets={preparing.slice(0, BOARD_TICKETS)}
          rowHeight={wide ? (isLow ? 86 : 100) : 48}
          color={colors.muted}
        />
        {preparing.length === 0 ? <None color={colors.muted} /> : null}
      </View>
      <View style={[styles.column, styles.ready, wide ? styles.half : styles.rest]}>
        <Heading text={t("disp_ready")} count={ready.length} color={colors.white} />
        {called === undefined ? (
          <None color={colors.white} />
        ) : (
          <View style={[styles.called, { height: calledHeight }]}>
            <Ticket
              listed={listed}
              no={called}
              color={colors.navyDark}
              size={size}
              width={wide ? 540 : 320}
              height={calledHeight}
            />
          </View>
        )}
        <Numbers
          listed={listed}
          tickets={others}
          rowHeight={wide ? (isLow ? 80 : 88) : 48}
          color={colors.white}
        />
      </View>
    </>
  );
  return wide ? (
    <View style={styles.columns}>{columns}</View>
  ) : (
    <ScrollView contentContainerStyle={styles.page}>{columns}</ScrollView>
  );
}

type HeadingProps = { text: string; count: number; color: string };

/** Says how many have found no place. */
function Heading({ text, count, color }: HeadingProps) {
  const wide = useIsWide();
  return (
    <AppText
      accessibilityRole="header"
      weight="semibold"
      size={wide ? 40 : 20}
      color={color}
      style={wide ? styles.headingWide : styles.heading}
    >
      {count > BOARD_TICKETS ? `${text} +${count - BOARD_TICKETS}` : text}
    </AppText>
  );
}

function None({ color }: { color: string }) {
  const { t } = useLang();
  const wide = useIsWide();
  return (
    <AppText size={wide ? 56 : 24} color={color} style={styles.none}>
      {t("disp_empty")}
    </AppText>
  );
}

type NumbersProps = {
  tickets: readonly string[];
  listed: readonly string[];
  rowHeight: number;
  color: string;
};

/** Two or three to a row, so that they don't run together. */
function Numbers({ tickets, listed, rowHeight, color }: NumbersProps) {
  const wide = useIsWide();
  return (
    <View style={styles.numbers}>
      {tickets.map((ticket) => (
        <View
          key={ticket}
          style={[styles.number, { height: rowHeight, width: wide ? "50%" : "33.3%" }]}
        >
          <Ticket
            listed={listed}
            color={color}
            no={ticket}
            size={wide ? 80 : 30}
            width={wide ? 270 : 110}
            height={rowHeight}
          />
        </View>
      ))}
    </View>
  );
}

type TicketProps = {
  no: string;
  /** All numbers on the board. */
  listed: readonly string[];
  color: string;
  size: number;
  width: number;
  height: number;
};

/** Where two guests have the same number, each also finds the till at which they ordered. */
function Ticket({ no, listed, color, size, width, height }: TicketProps) {
  const till = tillBeside(no, listed);
  const tillHeight = till ? Math.round(height * 0.3) : 0;
  const noHeight = height - tillHeight;
  return (
    <>
      <AppText
        weight="bold"
        size={fittingSize(no, till ? Math.min(size, noHeight) : size, width)}
        color={color}
        numberOfLines={1}
        style={{ lineHeight: noHeight }}
      >
        {shownNo({ no })}
      </AppText>
      {till ? (
        <AppText
          weight="semibold"
          size={Math.round(tillHeight * 0.8)}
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

/** Of the height, how wide a figure or a letter is at most. */
const LETTER = 0.62;

/** Tables may have names in place of numbers. */
function fittingSize(ticket: string, size: number, width: number): number {
  return Math.min(size, Math.floor(width / (shownNo({ no: ticket }).length * LETTER)));
}

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: "row" },
  column: { backgroundColor: colors.card, paddingHorizontal: 16, paddingBottom: 16 },
  half: { flex: 1, paddingHorizontal: 32, paddingBottom: 0, overflow: "hidden" },
  page: { flexGrow: 1 },
  rest: { flexGrow: 1 },
  ready: { backgroundColor: colors.navy },
  heading: { paddingVertical: 10, textAlign: "center" },
  headingWide: { height: 68, lineHeight: 76, textAlign: "center" },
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

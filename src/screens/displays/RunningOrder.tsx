/*
 * Lays out a guest's order: an optional promotion, the lines with their charges beside or above
 * the payment box, and a foot with the amount due. `RunningOrder` hands the order down to `Lines`
 * and `ChargeRows`, and an order without lines gets a welcome instead, though the foot stays.
 * `Lines` and `Line` both take their row height from `useLineHeight`, which lets the list end
 * exactly between two rows. Sizes come from `useWallLayout`, and long text is shrunk to fit.
 */
import { useRef, useState } from "react";
import { StyleSheet, useWindowDimensions, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { type ShownOrder, shownChargesOf } from "../../shop/displays/customerView";
import type { DisplayLine } from "../../shop/displays/displayEvents";
import { AppText } from "../../ui/AppText";
import { EmptyState } from "../../ui/EmptyState";
import { ShoppingBag } from "../../ui/icons";
import { fitText, Money } from "../../ui/Money";
import { ScrollView } from "../../ui/scrolling";
import { colors, rp, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { PayBox, type PayBoxProps } from "./PayBox";
import { PromotionBand } from "./PromotionBand";
import { SecondDisplayNote } from "./SecondDisplayNote";
import { useWallLayout } from "./useWallLayout";

/**
 * The guest's current order on the customer display: its lines, the totals, and the code for the
 * payment.
 */
export function RunningOrder({ promotion, ...pay }: PayBoxProps & { promotion: string }) {
  const { t } = useLang();
  const { isUpright, isTablet, size } = useWallLayout();
  const { width } = useWindowDimensions();
  const { lines, total, due, isPaid } = pay.order;
  // The foot uses this label only if `due` differs from `total`, for example 5000 of 19800. If
  // they are equal, it says that this is the total. The paid text has a placeholder `m`, which is
  // left empty because the amount stands next to it.
  const amountLabel = isPaid ? fillPlaceholders(t("suc_paid"), { m: "" }) : t("disp_due");
  // The foot's padding on either side. `fitText` must get the width without both: with an edge of
  // 32, a window of 1280 leaves 1216 for the amount.
  const edge = size(32, 16);
  return (
    <>
      {promotion ? <PromotionBand text={promotion} /> : null}
      {lines.length === 0 ? (
        <View style={styles.order}>
          <EmptyState icon={ShoppingBag} title={t("idle_welcome")} isLarge={isTablet} />
          <SecondDisplayNote />
        </View>
      ) : (
        <View style={[styles.columns, !isUpright && styles.beside]}>
          <View style={styles.order}>
            <Lines {...pay.order} />
            <ChargeRows {...pay.order} />
            {isUpright ? null : <SecondDisplayNote />}
          </View>
          <PayBox {...pay} />
          {isUpright ? <SecondDisplayNote /> : null}
        </View>
      )}
      <View style={[styles.foot, { minHeight: size(136, 72), paddingHorizontal: edge }]}>
        <AppText
          weight="semibold"
          size={size(48, 20)}
          color={colors.white}
          style={{ lineHeight: size(76, 26) }}
        >
          {due === total ? t("disp_total") : amountLabel}
        </AppText>
        <Money
          {...fitText(rp(due), size(104, 36), width - 2 * edge)}
          weight="bold"
          color={colors.white}
          amount={due}
          style={styles.due}
        />
      </View>
    </>
  );
}

/**
 * The rows below the dishes: the discount and the charges, unless they are 0, and the total if only
 * a part of it is due now.
 */
function ChargeRows(order: ShownOrder) {
  const { t } = useLang();
  // Can be negative. The row then has the label for a reduction instead of the one for charges.
  // The discount has a row of its own, with its sign turned: 5000 is shown as -5000.
  const charges = shownChargesOf(order);
  return (
    <>
      {order.discount === 0 ? null : <ChargeRow label={t("discount")} amount={-order.discount} />}
      {charges === 0 ? null : (
        <ChargeRow label={t(charges > 0 ? "disp_charges" : "disp_reduced")} amount={charges} />
      )}
      {order.due === order.total ? null : (
        <ChargeRow label={t("disp_total")} amount={order.total} />
      )}
    </>
  );
}

/**
 * Shows `amount` with the sign it gets, so callers must negate what is taken off.
 */
function ChargeRow({ label, amount }: { label: string; amount: number }) {
  const wide = useIsWide();
  const { size } = useWallLayout();
  return (
    <View
      style={[
        styles.line,
        styles.charges,
        { minHeight: wide ? size(60, 36) : 48, paddingHorizontal: size(32, 16) },
      ]}
    >
      <AppText size={size(28, 16)} color={colors.muted} style={styles.words}>
        {label}
      </AppText>
      <Money size={size(28, 16)} color={colors.muted} amount={amount} />
    </View>
  );
}

type LinesProps = Pick<ShownOrder, "lines" | "isPaid">;

/** The order's lines, scrolled to the newest one. A wide screen shows whole lines only. */
function Lines({ lines, isPaid }: LinesProps) {
  const wide = useIsWide();
  const lineHeight = useLineHeight();
  // Needed to scroll from code: guests don't touch the list to follow the order.
  const list = useRef<ScrollView>(null);
  // The height of the surrounding view, not of the list, whose own height depends on this. With
  // 500 and lines of 76, the list may be 500 - 44 = 456 high, which is 6 whole lines. It is 0
  // until the first layout, so a wide list has no height before that.
  const [room, setRoom] = useState(0);
  // Runs when the content grows and also when the list's own height changes, since either can
  // leave the newest line out of view.
  const showNewest = () => list.current?.scrollToEnd({ animated: false });
  return (
    <View style={styles.lines} onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.height)}>
      <ScrollView
        ref={list}
        onContentSizeChange={showNewest}
        onLayout={showNewest}
        style={wide && { maxHeight: room - (room % lineHeight) }}
      >
        {lines.map((line, index) => (
          <Line
            // biome-ignore lint/suspicious/noArrayIndexKey: an order may have two equal lines
            key={index}
            line={line}
            isNewest={!isPaid && index === lines.length - 1}
          />
        ))}
      </ScrollView>
    </View>
  );
}

/**
 * One dish with its quantity and the price for all of them: 3 at 18000 show 54000. The newest line
 * is highlighted until the order is paid.
 */
function Line({ line, isNewest }: { line: DisplayLine; isNewest: boolean }) {
  const wide = useIsWide();
  const { size } = useWallLayout();
  // Part of the key of `Name`, together with the dish's name. A change of either mounts `Name`
  // anew, so that it starts at full size again. Without this, a name shrunk for a narrow window
  // would stay small in a wider one.
  const { width } = useWindowDimensions();
  const lineHeight = useLineHeight();
  const { name, qty, price } = line;
  return (
    <View
      style={[
        styles.line,
        wide ? { height: lineHeight } : { minHeight: lineHeight },
        { gap: size(12, 8), paddingHorizontal: size(32, 16) },
        isNewest && styles.newest,
      ]}
    >
      <AppText
        weight="bold"
        size={size(40, 17)}
        color={colors.navy}
        style={{ minWidth: size(72, 32) }}
      >
        {`${qty}x`}
      </AppText>
      <View style={styles.words}>
        <Name key={`${name} ${width}`} name={name} most={wide ? lineHeight : undefined} />
      </View>
      <Money weight="semibold" size={size(40, 17)} amount={qty * price} />
    </View>
  );
}

/**
 * A dish's name, shrunk until it fits into its line. A long name may take two rows, because guests
 * should be able to read all of it. Android shrinks the text by itself. Browsers don't, so
 * `onLayout` does it there.
 */
function Name({ name, most = Number.POSITIVE_INFINITY }: { name: string; most?: number }) {
  const { size } = useWallLayout();
  // Only gets smaller while the component is mounted. The key set in `Line` is what brings it back
  // to 1.
  const [fontScale, setFontScale] = useState(1);
  return (
    <AppText
      weight="medium"
      size={size(40, 17) * fontScale}
      adjustsFontSizeToFit
      onLayout={({ nativeEvent }) => {
        // Each step causes another layout, which checks again: a font of 40 becomes 36, then 32.4,
        // until the text is at most `most` high. Without `most` the limit is infinite, so phones
        // keep the full size and the line grows instead.
        if (nativeEvent.layout.height > most) setFontScale(fontScale * 0.9);
      }}
    >
      {name}
    </AppText>
  );
}

/**
 * The height of a line. On tablets all lines have the same height, so that the list can show whole
 * lines only.
 */
function useLineHeight(): number {
  const { size } = useWallLayout();
  // Rounded so that the remainder in `Lines` is taken with whole numbers. On phones 48 is only the
  // minimum, and a line with a long name gets higher.
  return useIsWide() ? Math.round(size(76, 40)) : 48;
}

const styles = StyleSheet.create({
  columns: { flex: 1 },
  beside: { flexDirection: "row" },
  order: { flex: 1, backgroundColor: colors.card },
  lines: { flex: 1 },
  line: {
    flexDirection: "row",
    alignItems: "center",
    borderBottomWidth: 1,
    borderColor: colors.line,
  },
  charges: { gap: 8, borderTopWidth: 1, borderBottomWidth: 0 },
  newest: { backgroundColor: colors.paleBlue },
  words: { flex: 1 },
  foot: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignContent: "center",
    alignItems: "center",
    justifyContent: "space-between",
    backgroundColor: colors.navy,
  },
  due: { marginLeft: "auto" },
});

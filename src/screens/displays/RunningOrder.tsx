import { useRef, useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { fill } from "../../base/i18n/fill";
import { chargesOf, type ShownOrder } from "../../shop/displays/customerView";
import type { DisplayLine } from "../../shop/displays/displayEvents";
import { AppText } from "../../ui/AppText";
import { EmptyState } from "../../ui/EmptyState";
import { ShoppingBag } from "../../ui/icons";
import { Money } from "../../ui/Money";
import { colors, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { DisplayHint } from "./DisplayHint";
import { PayBox, type PayBoxProps } from "./PayBox";
import { PromotionBand } from "./PromotionBand";

/** The order as it is rung up: its lines, what it comes to, and how it is paid. */
export function RunningOrder({ promotion, ...pay }: PayBoxProps & { promotion: string }) {
  const { t } = useLang();
  const wide = useIsWide();
  const { lines, total, due, isPaid } = pay.order;
  const part = isPaid ? fill(t("suc_paid"), { m: "" }) : t("disp_due");
  return (
    <>
      {promotion ? <PromotionBand text={promotion} /> : null}
      {lines.length === 0 ? (
        <View style={styles.order}>
          <EmptyState icon={ShoppingBag} title={t("idle_welcome")} isLarge={wide} />
          <DisplayHint />
        </View>
      ) : wide ? (
        <View style={styles.columns}>
          <View style={styles.order}>
            <Lines {...pay.order} />
            <Sums {...pay.order} />
            <DisplayHint />
          </View>
          <PayBox {...pay} />
        </View>
      ) : (
        <View style={styles.order}>
          <Lines {...pay.order} />
          <Sums {...pay.order} />
          <PayBox {...pay} />
          <DisplayHint />
        </View>
      )}
      <View style={[styles.foot, wide && styles.footWide]}>
        <AppText weight="semibold" size={wide ? 48 : 20} color={colors.white}>
          {due === total ? t("disp_total") : part}
        </AppText>
        <Money weight="bold" size={wide ? 104 : 36} color={colors.white} amount={due} />
      </View>
    </>
  );
}

/** What leads from the dishes to the sum that is asked for. */
function Sums(order: ShownOrder) {
  const { t } = useLang();
  const charges = chargesOf(order);
  return (
    <>
      {order.discount === 0 ? null : <Sum label={t("discount")} amount={-order.discount} />}
      {charges === 0 ? null : (
        <Sum label={t(charges > 0 ? "disp_charges" : "disp_reduced")} amount={charges} />
      )}
      {order.due === order.total ? null : <Sum label={t("disp_total")} amount={order.total} />}
    </>
  );
}

function Sum({ label, amount }: { label: string; amount: number }) {
  const wide = useIsWide();
  return (
    <View style={[styles.line, styles.charges, wide && styles.chargesWide]}>
      <AppText size={wide ? 28 : 16} color={colors.muted} style={styles.dish}>
        {label}
      </AppText>
      <Money size={wide ? 28 : 16} color={colors.muted} amount={amount} />
    </View>
  );
}

type LinesProps = Pick<ShownOrder, "lines" | "isPaid">;

/** The newest is always in sight, without anybody's scrolling, and none is cut. */
function Lines({ lines, isPaid }: LinesProps) {
  const wide = useIsWide();
  const list = useRef<ScrollView>(null);
  const [room, setRoom] = useState(0);
  const showNewest = () => list.current?.scrollToEnd({ animated: false });
  return (
    <View style={styles.lines} onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.height)}>
      <ScrollView
        ref={list}
        onContentSizeChange={showNewest}
        onLayout={showNewest}
        style={wide && { maxHeight: room - (room % LINE_HEIGHT) }}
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

function Line({ line, isNewest }: { line: DisplayLine; isNewest: boolean }) {
  const wide = useIsWide();
  const size = wide ? 40 : 17;
  const { name, qty, price } = line;
  return (
    <View style={[styles.line, wide && styles.lineWide, isNewest && styles.newest]}>
      <AppText
        weight="bold"
        size={size}
        color={colors.navy}
        style={wide ? styles.qtyWide : styles.qty}
      >
        {`${qty}x`}
      </AppText>
      <AppText weight="medium" size={size} numberOfLines={wide ? 1 : 2} style={styles.dish}>
        {name}
      </AppText>
      <Money weight="semibold" size={size} amount={qty * price} />
    </View>
  );
}

const LINE_HEIGHT = 76;

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: "row" },
  order: { flex: 1, backgroundColor: colors.card },
  lines: { flex: 1 },
  line: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    minHeight: 48,
    paddingHorizontal: 16,
    borderBottomWidth: 1,
    borderColor: colors.line,
  },
  lineWide: { height: LINE_HEIGHT, gap: 12, paddingHorizontal: 32 },
  charges: { borderTopWidth: 1, borderBottomWidth: 0 },
  chargesWide: { height: 60, paddingHorizontal: 32 },
  newest: { backgroundColor: colors.paleBlue },
  qty: { minWidth: 32 },
  qtyWide: { minWidth: 72 },
  dish: { flex: 1 },
  foot: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    minHeight: 72,
    paddingHorizontal: 16,
    backgroundColor: colors.navy,
  },
  footWide: { height: 136, paddingHorizontal: 32 },
});

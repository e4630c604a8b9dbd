/*
 * Draws one petty cash entry that reacts to two different taps. A touchable without content fills
 * the whole row and opens the details, and the visible content lies over it with pointerEvents set
 * so that taps on the texts fall through. The label of a missing approval keeps its own touch and
 * calls onApprove with the id. The narrow and the wide layout arrange the same prepared elements
 * and must both keep this arrangement.
 */
import { StyleSheet, TouchableOpacity, View } from "react-native";
import type { PettyCashEntry } from "../../shop/expenses/expenseEntries";
import { AppText } from "../../ui/AppText";
import { MoneyText } from "../../ui/Money";
import { colors, useHasWideContent } from "../../ui/theme";
import { openRoute } from "../navigation";
import { ApprovalTag } from "./ApprovalTag";
import { DirectionTag } from "./DirectionTag";
import { shortId } from "./shortId";
import { signedAmount } from "./signedAmount";

type PettyCashRowProps = { entry: PettyCashEntry; onApprove: (id: string) => void };

/**
 * A petty cash entry in the list. A tap opens its details; a tap on the label of a missing approval
 * asks for a supervisor's PIN.
 */
export function PettyCashRow({ entry, onApprove }: PettyCashRowProps) {
  const wide = useHasWideContent();
  const { id, tanggal, keterangan, coa, arus, disetujui } = entry;
  // One text for both the visible amount and the spoken label of the row, so the two can't differ.
  const amount = signedAmount(entry);
  // Only a missing approval can be pressed. hitSlop widens the touch area of the small label by 12
  // above and below and 8 at each side.
  const approvalTag = disetujui ? (
    <ApprovalTag isApproved />
  ) : (
    <TouchableOpacity
      accessibilityRole="button"
      hitSlop={{ top: 12, bottom: 12, left: 8, right: 8 }}
      onPress={() => onApprove(id)}
    >
      <ApprovalTag isApproved={false} />
    </TouchableOpacity>
  );
  const name = (
    <AppText weight="semibold" size={wide ? 17 : 16} numberOfLines={2} style={styles.name}>
      {keterangan}
    </AppText>
  );
  const details = (
    <AppText size={13} color={colors.muted}>
      {[shortId(id), tanggal, coa].join(" - ")}
    </AppText>
  );
  const amountText = <MoneyText text={amount} weight="semibold" size={17} />;
  // The order matters: the filling touchable comes first, so the content is drawn on top of it.
  // "none" makes a view and its children ignore touches; "box-none" ignores them for the view
  // itself but still lets its children receive them. Any view around approvalTag therefore needs
  // "box-none", as "none" would make the label dead. A new view without either setting could keep
  // taps from reaching the details.
  return (
    <View>
      <TouchableOpacity
        accessibilityRole="button"
        accessibilityLabel={`${keterangan} ${amount}`}
        onPress={() => openRoute("PettyCashDetail", entry)}
        style={StyleSheet.absoluteFill}
      />
      {wide ? (
        <View pointerEvents="box-none" style={[styles.line, styles.wideRow]}>
          <View pointerEvents="none" style={styles.words}>
            <View style={styles.heading}>
              <DirectionTag arus={arus} />
              {name}
            </View>
            {details}
          </View>
          {approvalTag}
          <View pointerEvents="none" style={styles.figure}>
            {amountText}
          </View>
        </View>
      ) : (
        <View pointerEvents="box-none" style={styles.row}>
          <View pointerEvents="none" style={[styles.line, styles.between]}>
            <DirectionTag arus={arus} />
            {amountText}
          </View>
          <View pointerEvents="none">{name}</View>
          <View pointerEvents="box-none" style={styles.line}>
            <View pointerEvents="none" style={styles.words}>
              {details}
            </View>
            {approvalTag}
          </View>
        </View>
      )}
    </View>
  );
}

/**
 * name may shrink so that a long text wraps beside the direction tag instead of pushing past the
 * row's edge.
 */
const styles = StyleSheet.create({
  row: { gap: 6, padding: 12 },
  line: { flexDirection: "row", alignItems: "center", gap: 12 },
  between: { justifyContent: "space-between" },
  wideRow: { minHeight: 71, paddingVertical: 8, paddingHorizontal: 16 },
  words: { flex: 1, gap: 4 },
  heading: { flexDirection: "row", alignItems: "center", gap: 8 },
  name: { flexShrink: 1 },
  figure: { minWidth: 104, alignItems: "flex-end" },
});

import { memo } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { numGrouping } from "../../base/money/format";
import { type CartLine, itemTotal, unitPrice } from "../../shop/sales/cartLine";
import { AppText } from "../../ui/AppText";
import { NotebookPen, Pencil, RotateCcw, X } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { QuantityStepper } from "../../ui/QuantityStepper";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { SoldOutMark } from "../order/SoldOutMark";

type CartRowProps = {
  line: CartLine;
  lineKey: string;
  isChanged: boolean;
  isEditing: boolean;
  isSoldOut: boolean;
  onStep: (key: string, by: 1 | -1) => void;
  onRemove: (key: string) => void;
  onEdit: (key: string) => void;
  onRestore: (key: string) => void;
};

/**
 * A line of the open bill beside the menu. A tap on its text opens or closes its editor. If the
 * line was voided, the tap restores it.
 */
export const CartRow = memo(function CartRow(props: CartRowProps) {
  const { line, lineKey, isChanged, isEditing, isSoldOut } = props;
  const { onStep, onRemove, onEdit, onRestore } = props;
  const { t } = useLang();
  const { name, qty, modifiers = [], discount = 0, note, voided = false } = line;
  const link = voided ? t("restoreItem") : isEditing ? t("cartEditClose") : t("editNoteDisc");
  const LinkSign = voided ? RotateCcw : Pencil;
  return (
    <View style={[styles.row, isChanged && styles.changed]}>
      <QuantityStepper
        label={name}
        quantity={qty}
        isOnColour={isChanged}
        lessDisabled={voided}
        moreDisabled={isSoldOut || voided}
        onLess={() => onStep(lineKey, -1)}
        onMore={() => onStep(lineKey, 1)}
      />
      <TouchableOpacity
        accessibilityRole="button"
        accessibilityLabel={`${name}: ${link}`}
        activeOpacity={0.7}
        onPress={() => (voided ? onRestore(lineKey) : onEdit(lineKey))}
        style={styles.words}
      >
        <View style={styles.names}>
          <AppText
            weight="semibold"
            size={15}
            color={voided ? colors.muted : colors.text}
            style={[styles.name, voided && styles.voided]}
          >
            {voided ? `${name} (${t("hist_st_void")})` : name}
          </AppText>
          <AppText size={13} color={colors.muted} style={styles.detail}>
            {isSoldOut ? <SoldOutMark /> : null}
            {joinTexts([
              formatUnitPrice(line),
              discount > 0 && `${t("discount")} -${numGrouping(discount)}`,
            ])}
          </AppText>
          {modifiers.map((modifier) => (
            <AppText key={modifier.name} size={13} color={colors.muted} style={styles.detail}>
              {`+ ${modifier.name} + ${numGrouping(modifier.price)}`}
            </AppText>
          ))}
          {note ? (
            <View style={styles.sign}>
              <NotebookPen size={12} color={colors.text} />
              <AppText size={13} style={[styles.detail, styles.grows]}>
                {note}
              </AppText>
            </View>
          ) : null}
        </View>
        <View style={styles.sign}>
          {isEditing ? null : (
            <LinkSign size={12} color={voided ? colors.blueDark : colors.muted} />
          )}
          <AppText
            weight="medium"
            size={13}
            color={voided ? colors.blueDark : colors.muted}
            numberOfLines={1}
            style={[styles.detail, styles.grows]}
          >
            {link}
          </AppText>
          <AppText weight="semibold" size={16} style={styles.total}>
            {numGrouping(itemTotal(line))}
          </AppText>
        </View>
      </TouchableOpacity>
      <TouchableOpacity
        accessibilityRole="button"
        accessibilityLabel={`${t("delete")} ${name}`}
        onPress={() => onRemove(lineKey)}
        style={styles.remove}
      >
        <X size={18} color={colors.muted} />
      </TouchableOpacity>
    </View>
  );
});

function formatUnitPrice(line: CartLine): string {
  const { basePrice, modifiers = [] } = line;
  if (modifiers.length === 0) return `@ ${numGrouping(basePrice)}`;
  const parts = [basePrice, ...modifiers.map(({ price }) => price)].map(numGrouping);
  return `${parts.join(" + ")} = ${numGrouping(unitPrice(line))}/pcs`;
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    gap: 10,
    minHeight: 66,
    paddingVertical: 8,
    paddingLeft: 12,
    borderBottomWidth: 1,
    borderColor: colors.line,
  },
  changed: { backgroundColor: colors.paleBlue },
  words: { flex: 1 },
  name: { lineHeight: 19 },
  voided: { textDecorationLine: "line-through" },
  detail: { lineHeight: 16 },
  sign: { flexDirection: "row", alignItems: "center", gap: 5 },
  names: { flexGrow: 1 },
  grows: { flex: 1 },
  // The button is as high as the row, so that it is easy to hit beside the text, which opens the
  // editor.
  remove: {
    alignItems: "center",
    justifyContent: "center",
    width: 48,
    marginVertical: -8,
    marginLeft: -10,
  },
  total: { lineHeight: 19, marginTop: -3 },
});

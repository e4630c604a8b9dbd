import { StyleSheet, TouchableOpacity, View } from "react-native";
import { type CartLine, itemTotal } from "../../shop/sales/cartLine";
import { AppText } from "../../ui/AppText";
import { type Icon, Pencil, RotateCcw, X } from "../../ui/icons";
import { Money, MoneyText } from "../../ui/Money";
import { QuantityStepper } from "../../ui/QuantityStepper";
import { colors, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { SoldOutMark } from "./SoldOutMark";

type OrderLineRowProps = {
  line: CartLine;
  number: number;
  isEditing: boolean;
  isSoldOut: boolean;
  onStep: (by: 1 | -1) => void;
  onRemove: () => void;
  onEdit: () => void;
  onRestore: () => void;
};

/** One line of the order with its options, note and discount, and the buttons that change it. */
export function OrderLineRow(props: OrderLineRowProps) {
  const { line, number, isEditing, isSoldOut, onStep, onRemove, onEdit, onRestore } = props;
  const { t } = useLang();
  const { name, qty, basePrice, modifiers = [], discount = 0, note, voided } = line;
  return (
    <View style={styles.line}>
      <AppText weight="medium" size={15} color={colors.muted} style={styles.number}>
        {number}
      </AppText>
      <View style={styles.all}>
        <View style={styles.row}>
          <View style={styles.words}>
            <AppText
              weight="semibold"
              size={16}
              color={voided ? colors.muted : colors.text}
              style={[styles.name, voided && styles.voided]}
            >
              {`${name} x${qty}${voided ? ` (${t("hist_st_void")})` : ""}`}
            </AppText>
            {voided ? null : (
              <AppText color={colors.muted} style={styles.detail}>
                {isSoldOut ? <SoldOutMark /> : null}
                <MoneyText text={`@ ${rp(basePrice)}`} color={colors.muted} />
              </AppText>
            )}
            {modifiers.map((modifier) => (
              <MoneyText
                key={modifier.name}
                text={`+ ${modifier.name}${modifier.price > 0 ? `  +${rp(modifier.price)}` : ""}`}
                color={colors.muted}
                style={styles.detail}
              />
            ))}
            {note ? <AppText style={styles.detail}>{`${t("kit_note")}: ${note}`}</AppText> : null}
            {discount > 0 ? (
              <MoneyText text={`- ${t("discount")} ${rp(discount)}`} style={styles.detail} />
            ) : null}
          </View>
          <Money amount={itemTotal(line)} weight="semibold" size={17} style={styles.total} />
          <TouchableOpacity
            accessibilityRole="button"
            accessibilityLabel={`${t("delete")} ${name}`}
            onPress={onRemove}
            style={styles.remove}
          >
            <X size={18} color={colors.muted} />
          </TouchableOpacity>
        </View>
        <View style={styles.actions}>
          {voided ? (
            <Link icon={RotateCcw} text={t("cart_restore")} onPress={onRestore} />
          ) : (
            <>
              <Link
                icon={isEditing ? undefined : Pencil}
                text={t(isEditing ? "cartEditClose" : "cartEditPrice").replace("✎ ", "")}
                onPress={onEdit}
              />
              <QuantityStepper
                large
                label={name}
                quantity={qty}
                moreDisabled={isSoldOut}
                onLess={() => onStep(-1)}
                onMore={() => onStep(1)}
              />
            </>
          )}
        </View>
      </View>
    </View>
  );
}

function Link(props: { icon?: Icon; text: string; onPress: () => void }) {
  const { icon: Sign, text, onPress } = props;
  return (
    <TouchableOpacity accessibilityRole="button" onPress={onPress} style={styles.link}>
      {Sign ? <Sign size={15} color={colors.blueDark} /> : null}
      <AppText weight="semibold" size={15} color={colors.blueDark}>
        {text}
      </AppText>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: "row", gap: 8, paddingTop: 10, paddingLeft: 12 },
  number: { minWidth: 16, lineHeight: 22 },
  all: { flex: 1 },
  row: { flexDirection: "row" },
  words: { flex: 1 },
  name: { lineHeight: 21 },
  voided: { textDecorationLine: "line-through" },
  detail: { lineHeight: 19 },
  total: { marginLeft: 12, lineHeight: 22 },
  remove: { width: 48, height: 44, marginTop: -10, alignItems: "center", justifyContent: "center" },
  actions: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    minHeight: 48,
    marginBottom: 8,
    paddingRight: 14,
  },
  link: { flexDirection: "row", alignItems: "center", gap: 6, height: 44, paddingRight: 12 },
});

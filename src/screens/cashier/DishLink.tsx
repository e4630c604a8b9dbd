import {
  type GestureResponderEvent,
  type StyleProp,
  StyleSheet,
  TouchableOpacity,
  View,
  type ViewStyle,
} from "react-native";
import { numGrouping } from "../../base/money/format";
import type { CartLine } from "../../shop/sales/cartLine";
import { AppText } from "../../ui/AppText";
import { type Icon, NotebookPen, Pencil, RotateCcw } from "../../ui/icons";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type DishLinkProps = {
  line: CartLine | undefined;
  /** Its editor is open right below. */
  isEditing?: boolean;
  /** In a phone's row, where the note stands already. Else it lies at the lower edge of a card. */
  isPlain?: boolean;
  onEdit: (event: GestureResponderEvent) => void;
  onRestore: (event: GestureResponderEvent) => void;
};

/** Below a dish in the cart. Its place is there before, so that nothing moves with the first piece. */
export function DishLink({ line, isEditing, isPlain, onEdit, onRestore }: DishLinkProps) {
  const { t } = useLang();
  const look = isPlain ? styles.link : [styles.link, styles.inCard];
  if (!line) return isPlain ? <View style={look} /> : null;
  if (line.voided) {
    return (
      <Link
        look={look}
        icon={RotateCcw}
        text={t("voidRestore")}
        color={colors.blueDark}
        onPress={onRestore}
      />
    );
  }
  if (isEditing) return <Link look={look} text={t("cartEditEditor")} onPress={onEdit} />;
  const discount = line.discount && !isPlain ? ` · -${numGrouping(line.discount)}` : "";
  const note = isPlain ? "" : line.note;
  return (
    <Link
      look={look}
      icon={note ? NotebookPen : Pencil}
      text={(note || t("editNoteDisc")) + discount + (isPlain ? " ▾" : "")}
      onPress={onEdit}
    />
  );
}

type LinkProps = {
  look: StyleProp<ViewStyle>;
  icon?: Icon;
  text: string;
  color?: string;
  onPress: (event: GestureResponderEvent) => void;
};

function Link({ look, icon: Sign, text, color = colors.muted, onPress }: LinkProps) {
  return (
    <TouchableOpacity accessibilityRole="button" onPress={onPress} style={look}>
      {Sign ? <Sign size={14} color={color} /> : null}
      <AppText weight="medium" size={13} color={color} numberOfLines={1} style={styles.text}>
        {text}
      </AppText>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  link: { flexDirection: "row", alignItems: "center", gap: 6, height: 44, paddingHorizontal: 16 },
  // Down to the next card, but its words stand in their own.
  inCard: { position: "absolute", left: 0, right: 0, bottom: 0, paddingBottom: 8 },
  text: { flexShrink: 1 },
});

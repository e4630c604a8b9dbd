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
import { useOwnFingers } from "../../ui/useOwnFingers";

type EditDishLinkProps = {
  line: CartLine | undefined;
  /** Whether the line's editor is open below the dish. */
  isEditing?: boolean;
  /**
   * Whether the link belongs to a `DishRow`, which shows the dish's note itself. In a `DishCard`,
   * the link shows the note.
   */
  isPlain?: boolean;
  onEdit: (event: GestureResponderEvent) => void;
  onRestore: (event: GestureResponderEvent) => void;
};

/**
 * A link below a dish in the menu. It opens or closes the editor of the dish's line on the bill, or
 * restores the line if it was voided. While the dish isn't on the bill, a `DishRow` keeps the
 * link's space free, so that nothing moves later.
 */
export function EditDishLink({ line, isEditing, isPlain, onEdit, onRestore }: EditDishLinkProps) {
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
    <TouchableOpacity accessibilityRole="button" {...useOwnFingers(onPress)} style={look}>
      {Sign ? <Sign size={14} color={color} /> : null}
      <AppText weight="medium" size={13} color={color} numberOfLines={1} style={styles.text}>
        {text}
      </AppText>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  link: { flexDirection: "row", alignItems: "center", gap: 6, height: 44, paddingHorizontal: 16 },
  // The pressed area reaches down to the next card, but the text stays inside its own card.
  inCard: { position: "absolute", left: 0, right: 0, bottom: 0, paddingBottom: 8 },
  text: { flexShrink: 1 },
});

import { memo } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { numGrouping } from "../../base/money/format";
import { changeQtyByOne, lineKeyOfDish } from "../../shop/orders/lines";
import { AppText } from "../../ui/AppText";
import { Minus, NotebookPen, Plus, Utensils } from "../../ui/icons";
import { Money } from "../../ui/Money";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useOwnFingers } from "../../ui/useOwnFingers";
import type { DishRemoval } from "../order/useDishRemoval";
import type { AmountDraft } from "../order/useLineEditor";
import { BillLineEditor } from "./BillLineEditor";
import { SoldOutBadge } from "./DishCard";
import { EditDishLink } from "./EditDishLink";
import { type DishProps, useDishOnBill } from "./useDishOnBill";

type DishRowProps = DishProps & {
  /** The key of this dish's line whose editor is open; empty if none is. */
  editing: string;
  draft: AmountDraft | null;
  onSaved: () => void;
  onVoid: (key: string) => void;
  takeOff: DishRemoval["takeOff"];
};

/**
 * A dish in the menu on a phone. A tap on its name or on the plus button adds one to the bill.
 * Between them is a space for the minus button. A tap on this space never adds a dish, not even
 * before the minus button appears.
 */
export const DishRow = memo(function DishRow(props: DishRowProps) {
  const { open, item, editing, draft, onEdit, onSaved, onRestore, onVoid, takeOff } = props;
  const { t } = useLang();
  const { line, lineKey, count, isChanged, isClosed, add } = useDishOnBill(props);
  const addByTap = useOwnFingers(add);
  const ink = count > 0 ? colors.white : colors.navyDark;
  const removeByTap = useOwnFingers(() =>
    takeOff((lines) => changeQtyByOne(lines, lineKeyOfDish(lines, item.id), -1)),
  );
  return (
    <View style={[styles.frame, isChanged && count > 0 && styles.changed]}>
      <View style={styles.row}>
        <View style={styles.left}>
          <TouchableOpacity
            accessible={false}
            activeOpacity={0.7}
            disabled={isClosed}
            {...addByTap}
            style={styles.dish}
          >
            <View style={styles.picture}>
              <Utensils size={18} color={colors.faint} />
            </View>
            <View style={styles.words}>
              <AppText weight="semibold" size={16} numberOfLines={2} style={styles.name}>
                {item.name}
              </AppText>
              <Money amount={item.price} weight="medium" color={colors.muted} />
              {line?.note ? (
                <View style={styles.note}>
                  <NotebookPen size={13} color={colors.text} />
                  <AppText size={13} style={styles.noteText}>
                    {line.note}
                  </AppText>
                </View>
              ) : null}
              {line?.discount ? (
                <AppText size={13}>{`${t("discount")} -${numGrouping(line.discount)}`}</AppText>
              ) : null}
              {line?.voided ? (
                <AppText weight="semibold" size={13} color={colors.red}>
                  {t("hist_st_void")}
                </AppText>
              ) : null}
            </View>
          </TouchableOpacity>
          <EditDishLink
            isPlain
            line={line}
            isEditing={draft !== null}
            onEdit={() => onEdit(editing || lineKey)}
            onRestore={() => onRestore(lineKey)}
          />
        </View>
        <View style={styles.minusPlace}>
          {count > 0 ? (
            <TouchableOpacity
              accessibilityRole="button"
              accessibilityLabel={`${item.name} −`}
              {...removeByTap}
              style={styles.minus}
            >
              <Minus size={20} color={colors.navyDark} />
            </TouchableOpacity>
          ) : null}
        </View>
        {isClosed ? (
          <View style={styles.closed}>
            <SoldOutBadge count={count} />
          </View>
        ) : (
          <TouchableOpacity
            accessibilityRole="button"
            accessibilityLabel={count > 0 ? `${item.name} +` : `${item.name}, ${t("addMenu")}`}
            activeOpacity={0.7}
            {...addByTap}
            style={[styles.add, count > 0 && styles.more]}
          >
            <View style={styles.pieces}>
              {count > 0 ? (
                <AppText weight="bold" size={26} color={colors.white} style={styles.count}>
                  {count}
                </AppText>
              ) : null}
              <Plus size={24} color={ink} />
            </View>
            {count > 0 && !item.soldOut ? null : (
              <AppText weight="semibold" size={13} color={ink}>
                {t(item.soldOut ? "menu.soldOut" : "addMenu")}
              </AppText>
            )}
          </TouchableOpacity>
        )}
      </View>
      {draft && line ? (
        <BillLineEditor
          open={open}
          lineKey={editing}
          draft={draft}
          onVoid={() => onVoid(editing)}
          onSaved={onSaved}
        />
      ) : null}
    </View>
  );
});

const styles = StyleSheet.create({
  frame: { borderBottomWidth: 1, borderColor: colors.line, backgroundColor: colors.card },
  changed: { backgroundColor: "#F6FAFF" },
  row: { flexDirection: "row", minHeight: 103, paddingRight: 12 },
  left: { flex: 1 },
  dish: {
    flexDirection: "row",
    gap: 14,
    flexGrow: 1,
    minHeight: 59,
    paddingTop: 8,
    paddingLeft: 20,
  },
  picture: {
    alignItems: "center",
    justifyContent: "center",
    width: 40,
    height: 40,
    borderRadius: 20,
    backgroundColor: colors.bg,
  },
  words: { flex: 1 },
  name: { lineHeight: 19 },
  note: { flexDirection: "row", gap: 5, marginTop: 2 },
  noteText: { flex: 1 },
  minusPlace: { width: 56, paddingTop: 15 },
  minus: {
    alignItems: "center",
    justifyContent: "center",
    width: 48,
    height: 72,
    borderRadius: radius.lg,
    backgroundColor: colors.bg,
  },
  add: {
    alignItems: "center",
    justifyContent: "center",
    gap: 4,
    width: 108,
    height: 72,
    marginTop: 15,
    borderRadius: radius.lg,
    backgroundColor: colors.paleBlue,
  },
  more: { backgroundColor: colors.navy },
  pieces: { flexDirection: "row", alignItems: "center", gap: 14 },
  count: { minWidth: 28, textAlign: "center" },
  closed: { width: 108, height: 72, marginTop: 15, alignItems: "center", justifyContent: "center" },
});

import { useCallback, useSyncExternalStore } from "react";
import { StyleSheet, useWindowDimensions, View } from "react-native";
import { withLines } from "../../shop/orders/bill";
import { formatModeAndTable } from "../../shop/orders/billParams";
import type { OpenBillStore } from "../../shop/orders/createOpenBillStore";
import { changeQtyByOne, lineKeys, removeLine } from "../../shop/orders/lines";
import { useIsKeyboardOpen } from "../../ui/AboveKeyboard";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { EmptyState } from "../../ui/EmptyState";
import { Foot } from "../../ui/Foot";
import { FootButton } from "../../ui/FootButton";
import { Bookmark, Printer, ReceiptText } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { ScrollView } from "../../ui/scrolling";
import { TornEdge } from "../../ui/TornEdge";
import { colors, useIsLowWindow } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { TotalRows } from "../order/TotalRows";
import { useAmountDue } from "../order/useAmountDue";
import type { DishRemoval } from "../order/useDishRemoval";
import { useGuestLabel } from "../order/useGuestLabel";
import type { AmountDraft } from "../order/useLineEditor";
import { selectWholeBill, useOpenBillPart, useTillSettings } from "../order/useOpenBillPart";
import { useSoldOut } from "../order/useSoldOut";
import { useTapGuardAfterRemoval } from "../order/useTapGuardAfterRemoval";
import { BillLineEditor } from "./BillLineEditor";
import { CartRow } from "./CartRow";
import type { CashierActions } from "./useCashierActions";
import { useScrollToRow } from "./useScrollToRow";

type CartPanelProps = {
  open: OpenBillStore;
  steps: CashierActions;
  /** Whether this device can't take payments now. */
  isBlocked: boolean;
  voucherMessage: string;
  /** The key of the line whose editor is open; empty if none is. */
  editing: string;
  draft: AmountDraft;
  onEdit: (key: string) => void;
  onSaved: () => void;
  onVoid: (key: string) => void;
  onRestore: (key: string) => void;
  takeOff: DishRemoval["takeOff"];
};

/**
 * The panel's smallest width. With less, a dish would have too little room between its quantity and
 * its amount.
 */
const MIN_WIDTH = 352;

/**
 * The open bill beside the menu on a tablet. Its lines scroll; the total and the Pay button don't.
 */
export function CartPanel(props: CartPanelProps) {
  const { open, steps, isBlocked, voucherMessage } = props;
  const { editing, draft, onEdit, onSaved, onVoid, onRestore, takeOff } = props;
  const { t } = useLang();
  const { width } = useWindowDimensions();
  const isTyping = useIsKeyboardOpen();
  // On a low window, or while the keyboard is open, the discounts and taxes scroll with the lines.
  // Otherwise there would be no room for the dishes. The voucher's message stays visible.
  const isLow = useIsLowWindow() || isTyping;
  const { payImmediately } = useTillSettings().flags;
  const bill = useOpenBillPart(open, selectWholeBill);
  const { totals, owed, payTitle, label, collected, isRefused } = useAmountDue(bill);
  const changedLine = useSyncExternalStore(open.subscribe, open.getChangedLine);
  const { lines, salesNum } = bill;
  const guest = useGuestLabel(bill.guests) || t("guestFallback");
  const soldOut = useSoldOut();
  const { list, placeRow } = useScrollToRow(editing || changedLine);

  const step = useCallback(
    (key: string, by: 1 | -1) => {
      if (by < 0) takeOff((current) => changeQtyByOne(current, key, by));
      else open.change((current) => withLines(current, changeQtyByOne(current.lines, key, by)));
    },
    [open, takeOff],
  );
  const remove = useCallback(
    (key: string) => takeOff((current) => removeLine(current, key)),
    [takeOff],
  );
  useTapGuardAfterRemoval(lines);
  const removeVoucher = () => open.change((current) => ({ ...current, voucher: null }));

  const totalRows = (
    <View style={styles.totals}>
      <TotalRows
        look="cart"
        totals={totals}
        voucher={bill.voucher}
        onRemoveVoucher={removeVoucher}
        voucherMessage={isLow ? "" : voucherMessage}
      />
    </View>
  );

  const keys = lineKeys(lines);
  return (
    <View style={[styles.panel, { width: Math.max(MIN_WIDTH, Math.min(400, width * 0.36)) }]}>
      <View style={styles.heading}>
        <AppText weight="bold" size={15} numberOfLines={1}>
          {`${formatModeAndTable(bill)} - ${totals.count} ${t("hist_items")} - ${guest}`}
        </AppText>
        {salesNum ? (
          <AppText size={12} color={colors.muted} numberOfLines={1}>
            {salesNum}
          </AppText>
        ) : null}
      </View>
      <ScrollView
        {...list}
        style={[styles.lines, !isLow && styles.fourLines]}
        contentContainerStyle={styles.content}
      >
        {lines.length === 0 ? (
          <View style={styles.empty}>
            <EmptyState icon={ReceiptText} title={t("cartEmpty")} />
          </View>
        ) : null}
        {lines.map((line, index) => {
          const key = keys[index] ?? "";
          const isEditing = key === editing;
          return (
            <View key={key} onLayout={(event) => placeRow(key, event)}>
              <CartRow
                line={line}
                lineKey={key}
                isChanged={isEditing || key === changedLine}
                isEditing={isEditing}
                isSoldOut={soldOut.has(line.id)}
                onStep={step}
                onRemove={remove}
                onEdit={onEdit}
                onRestore={onRestore}
              />
              {isEditing ? (
                <BillLineEditor
                  open={open}
                  lineKey={key}
                  draft={draft}
                  onVoid={() => onVoid(key)}
                  onSaved={onSaved}
                />
              ) : null}
            </View>
          );
        })}
        {isLow && lines.length > 0 ? totalRows : null}
      </ScrollView>
      {isLow ? null : totalRows}
      {isLow && voucherMessage ? <NoticeBand isFlat tone="red" text={voucherMessage} /> : null}
      {steps.orderNote ? <NoticeBand isFlat text={steps.orderNote} /> : null}
      {collected ? <NoticeBand isFlat text={collected} /> : null}
      <TornEdge />
      <Foot label={label} amount={owed}>
        <View style={styles.buttons}>
          <FootButton icon={Bookmark} title={t("save")} onPress={steps.save} />
          <FootButton
            icon={Printer}
            title={t("printReceipt")}
            disabled={totals.count === 0}
            onPress={steps.printReceipt}
          />
          <AppButton
            isOnNavy
            size="xl"
            fullWidth={false}
            disabled={isBlocked || isRefused || totals.count === 0}
            title={payTitle}
            onPress={payImmediately ? steps.goPayDirect : steps.goCart}
            style={styles.pay}
          />
        </View>
      </Foot>
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { backgroundColor: colors.card, borderLeftWidth: 1, borderColor: colors.line },
  heading: {
    justifyContent: "center",
    height: 44,
    paddingHorizontal: 16,
    borderBottomWidth: 1,
    borderColor: colors.line,
  },
  lines: { flex: 1 },
  fourLines: { minHeight: 272 },
  content: { flexGrow: 1 },
  empty: { flex: 1, maxHeight: 320 },
  totals: { flexShrink: 1, paddingTop: 8, paddingBottom: 6, paddingLeft: 16, paddingRight: 20 },
  buttons: { flexDirection: "row", gap: 8 },
  pay: { flex: 1 },
});

import { useCallback, useState, useSyncExternalStore } from "react";
import { StyleSheet, View } from "react-native";
import { changeMode } from "../../shop/orders/bill";
import { activeLines, findActiveLine } from "../../shop/orders/lines";
import { useDoubleTapGuard } from "../../ui/DoubleTapGuard";
import { NoticeBand } from "../../ui/NoticeBand";
import { useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useStateFor } from "../../ui/useStateFor";
import { useSystemBack } from "../../ui/useSystemBack";
import { openRoute } from "../navigation";
import { DeliveryFeeDialog } from "../order/DeliveryFeeDialog";
import { useDishRemoval } from "../order/useDishRemoval";
import { useLineEditor } from "../order/useLineEditor";
import { useOpenBillPart } from "../order/useOpenBillPart";
import { useSalesModes } from "../order/useOrderOptions";
import { usePaymentBlock } from "../sync/usePaymentBlock";
import { CartPanel } from "./CartPanel";
import { CashierNotices, isTerminalUnbound } from "./CashierNotices";
import { CategoryPicker } from "./CategoryPicker";
import { DishList } from "./DishList";
import { LockedOrderNotice } from "./LockedOrderNotice";
import { OrderBar } from "./OrderBar";
import { ReplaceBillDialog } from "./ReplaceBillDialog";
import { SalesModeMenu } from "./SalesModeMenu";
import { Toolbar } from "./Toolbar";
import { useCashierActions } from "./useCashierActions";
import type { CashierBill } from "./useCashierBill";
import { useMenu } from "./useMenu";

/**
 * The content of the cashier screen: the menu, and beside it the open bill. On phones, a bar with
 * the amount due takes the place of the bill.
 */
export function CashierLayout({ cashier }: { cashier: CashierBill }) {
  const { t } = useLang();
  const wide = useIsWide();
  const { open, voucherMessage } = cashier;
  const menu = useMenu();
  const steps = useCashierActions(open);
  const syncBlock = usePaymentBlock({ mayBegin: true });
  const isBlocked = syncBlock !== null || isTerminalUnbound();
  const mode = useOpenBillPart(open, (bill) => bill.mode);
  const order = useSyncExternalStore(open.subscribe, open.getOrder);
  useDoubleTapGuard(order);

  const [chosenCategory, setChosenCategory] = useState({ category: "Makanan", sub: "" });
  const [visibleMenu, setVisibleMenu] = useState<"modes" | "ongkir" | null>(null);
  const close = () => setVisibleMenu(null);

  // The search text is cleared when another order is opened or the table changes. Otherwise the
  // search for one table would hide dishes from the next guests.
  const table = useOpenBillPart(open, (bill) => bill.table);
  const [search, setSearch] = useStateFor<string | null>(`${order} ${table}`, null);

  const categories = menu?.categories ?? [];
  const isInMenu = !menu || categories.some(({ name }) => name === chosenCategory.category);
  const shownCategory = isInMenu
    ? chosenCategory
    : { category: categories[0]?.name ?? "Makanan", sub: "" };
  const choice = { ...shownCategory, search: search ?? "" };

  const {
    editing,
    draft,
    toggle,
    close: onSaved,
  } = useLineEditor(order, (key) => {
    const line = findActiveLine(open.get().lines, key);
    return line ? { name: line.name, amount: line.discount ?? 0 } : undefined;
  });
  // Renders again when the edited line is removed or voided. `useLineEditor` then closes its
  // editor.
  useOpenBillPart(open, ({ lines }) => findActiveLine(lines, editing) !== undefined);
  const salesNum = useOpenBillPart(open, (bill) => bill.salesNum);
  const modes = useSalesModes({ salesNum, mode });
  const {
    takeOff,
    requestVoid,
    dialog: approval,
  } = useDishRemoval(salesNum, open.get, open.change);
  const onVoid = useCallback((key: string) => requestVoid(key, true), [requestVoid]);
  const onRestore = useCallback((key: string) => requestVoid(key, false), [requestVoid]);
  const editor = { editing, draft, onEdit: toggle, onSaved, onVoid, onRestore, takeOff };

  const isSomethingOpen = visibleMenu !== null || search !== null || editing !== "";
  useSystemBack(() => {
    setVisibleMenu(null);
    setSearch(null);
    if (editing) toggle(editing);
    // If the bill has dishes, Back doesn't close the cashier screen.
    return isSomethingOpen || activeLines(open.get().lines).length > 0;
  });

  const chooseMode = (chosen: string) => {
    open.change((bill) => changeMode(bill, chosen));
    close();
    const { table } = open.get();
    if (chosen === "DINE IN") openRoute("DineIn", { mode: chosen, ...(table && { table }) });
  };

  const isForCourier = ["GOFOOD", "GRABFOOD", "SHOPEEFOOD"].includes(mode);
  const column = (
    <View style={[styles.column, wide && styles.wideColumn]}>
      <Toolbar
        open={open}
        steps={steps}
        search={search}
        onSearch={setSearch}
        onModes={() => setVisibleMenu(visibleMenu === "modes" ? null : "modes")}
        onOngkir={() => setVisibleMenu("ongkir")}
      />
      {isForCourier ? (
        <NoticeBand
          text={t("modeMarketplaceNoteA") + mode + t("modeMarketplaceNoteB")}
          style={styles.note}
        />
      ) : null}
      <CategoryPicker
        open={open}
        menu={menu}
        choice={choice}
        onChoose={(category, sub) => setChosenCategory({ category, sub })}
      />
      <DishList open={open} menu={menu} choice={choice} {...editor} />
      {visibleMenu === "modes" ? (
        <SalesModeMenu modes={modes} chosen={mode} onChoose={chooseMode} onClose={close} />
      ) : null}
    </View>
  );
  return (
    <>
      <CashierNotices isSyncBlocked={syncBlock === "too-old"} />
      <LockedOrderNotice open={open} />
      <View style={styles.work}>
        {column}
        {wide ? (
          <CartPanel
            open={open}
            steps={steps}
            isBlocked={isBlocked}
            voucherMessage={voucherMessage}
            {...editor}
          />
        ) : null}
      </View>
      {wide || !voucherMessage ? null : <NoticeBand isFlat tone="red" text={voucherMessage} />}
      {wide ? null : (
        <OrderBar open={open} steps={steps} menu={menu} choice={choice} isBlocked={isBlocked} />
      )}
      {visibleMenu === "ongkir" ? (
        <DeliveryFeeDialog
          ongkir={open.get().ongkir}
          onSave={(ongkir) => open.change((bill) => ({ ...bill, ongkir }))}
          onClose={close}
        />
      ) : null}
      {cashier.pendingLoad ? <ReplaceBillDialog cashier={cashier} /> : null}
      {approval}
    </>
  );
}

const styles = StyleSheet.create({
  work: { flex: 1, flexDirection: "row" },
  column: { flex: 1 },
  wideColumn: { paddingLeft: 16, paddingRight: 12 },
  note: { marginBottom: 8, marginHorizontal: 12 },
});

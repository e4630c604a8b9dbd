import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { fill } from "../../base/i18n/fill";
import { onSystemBack } from "../../platform/systemBack";
import { withLines } from "../../shop/orders/bill";
import { activeLines, voidDish } from "../../shop/orders/lines";
import { flushPendingCashCloses } from "../../shop/shifts/flushCashCloses";
import { loadShiftState } from "../../shop/shifts/shiftGuard";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ConnectionBadge } from "../../ui/ConnectionBadge";
import { Dialog } from "../../ui/Dialog";
import { NoticeBand } from "../../ui/NoticeBand";
import { ScreenHeader } from "../../ui/ScreenHeader";
import { colors, useIsWide } from "../../ui/theme";
import { useConnectivity } from "../../ui/useConnectivity";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { DrawerMenu } from "../home/DrawerMenu";
import { outletName, userName } from "../home/whoIsHere";
import { openRoute } from "../navigation";
import { useSyncBlocked } from "../sync/useSyncBlocked";
import { CartPanel } from "./CartPanel";
import {
  AccessBlock,
  CashierNotices,
  isClosed,
  isTerminalUnbound,
  ShiftBlock,
} from "./CashierBlock";
import { Categories } from "./Categories";
import { MenuList } from "./MenuList";
import { ModeList } from "./ModeList";
import { OngkirDialog } from "./OngkirDialog";
import { OrderBar } from "./OrderBar";
import { Toolbar } from "./Toolbar";
import { useBill } from "./useBill";
import { type CashierBill, useCashierBill } from "./useCashierBill";
import { useMenu } from "./useMenu";
import { useOffer } from "./useOffer";
import { useOrderSteps } from "./useOrderSteps";
import { useTerminalAccess } from "./useTerminalAccess";
import { useVoidApproval } from "./useVoidApproval";

/** Where orders are taken. It keeps its bill while other screens lie above it. */
export function CashierScreen() {
  const { t, lang } = useLang();
  const wide = useIsWide();
  const connectivity = useConnectivity();
  const cashier = useCashierBill();
  const access = useTerminalAccess();
  const { data: shift } = useFreshData(loadShiftState);
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  useEffect(() => {
    flushPendingCashCloses().catch(() => {});
  }, []);

  const isShiftClosed = isClosed(shift);
  const today = new Date().toLocaleDateString(lang === "en" ? "en-US" : "id-ID", {
    weekday: "long",
    day: "numeric",
    month: "short",
    year: "numeric",
  });
  return (
    <View style={styles.screen}>
      <ScreenHeader
        title={outletName()}
        dot={isShiftClosed ? colors.red : colors.green}
        sub={`${userName()} | ${t(isShiftClosed ? "dash_shift_closed" : "dash_shift_open")}`}
        onMenu={() => setIsMenuOpen(true)}
        right={
          <View style={styles.right}>
            {wide ? <AppText color={colors.navyTint}>{today}</AppText> : null}
            <ConnectionBadge connectivity={connectivity} />
          </View>
        }
      />
      {access.isDenied ? (
        <AccessBlock {...access} />
      ) : isShiftClosed ? (
        <ShiftBlock />
      ) : (
        <Counter cashier={cashier} />
      )}
      <DrawerMenu visible={isMenuOpen} onClose={() => setIsMenuOpen(false)} />
    </View>
  );
}

/** The menu and the bill, with what is opened above them. */
function Counter({ cashier }: { cashier: CashierBill }) {
  const { t } = useLang();
  const wide = useIsWide();
  const { open, voucherMessage } = cashier;
  const offer = useOffer();
  const menu = useMenu();
  const steps = useOrderSteps(open);
  const isSyncBlocked = useSyncBlocked();
  const isBlocked = isSyncBlocked || isTerminalUnbound();
  const mode = useBill(open, (bill) => bill.mode);

  const [wanted, setWanted] = useState({ category: "Makanan", sub: "" });
  const [search, setSearch] = useState<string | null>(null);
  const [editing, setEditing] = useState("");
  const [above, setAbove] = useState<"modes" | "ongkir" | null>(null);
  const close = () => setAbove(null);

  const categories = menu?.categories ?? [];
  const isKnown = !menu || categories.some(({ name }) => name === wanted.category);
  const place = isKnown ? wanted : { category: categories[0]?.name ?? "Makanan", sub: "" };
  const choice = { ...place, search: search ?? "" };

  const toggleEditor = useCallback((id: string) => setEditing((now) => (now === id ? "" : id)), []);
  const applyVoid = useCallback(
    (id: string, voided: boolean) => {
      open.change((bill) => withLines(bill, voidDish(bill.lines, id, voided)));
      if (voided) setEditing("");
    },
    [open],
  );
  const { requestVoid, dialog: approval } = useVoidApproval(applyVoid);
  const onVoid = useCallback((id: string) => requestVoid(id, true), [requestVoid]);
  const onRestore = useCallback((id: string) => requestVoid(id, false), [requestVoid]);
  const editor = { editing, onEdit: toggleEditor, onVoid, onRestore };

  const isSomethingOpen = above !== null || search !== null || editing !== "";
  useFocusEffect(
    useCallback(
      () =>
        // The bill is worth more than the way back.
        onSystemBack(() => {
          setAbove(null);
          setSearch(null);
          setEditing("");
          return isSomethingOpen || activeLines(open.get().lines).length > 0;
        }),
      [isSomethingOpen, open],
    ),
  );

  const chooseMode = (chosen: string) => {
    open.change((bill) => ({ ...bill, mode: chosen }));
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
        onModes={() => setAbove(above === "modes" ? null : "modes")}
        onOngkir={() => setAbove("ongkir")}
      />
      {isForCourier ? (
        <NoticeBand
          text={t("modeMarketplaceNoteA") + mode + t("modeMarketplaceNoteB")}
          style={styles.note}
        />
      ) : null}
      <Categories
        open={open}
        menu={menu}
        choice={choice}
        onChoose={(category, sub) => setWanted({ category, sub })}
      />
      <MenuList open={open} menu={menu} choice={choice} {...editor} />
      {above === "modes" ? (
        <ModeList modes={offer.modes} chosen={mode} onChoose={chooseMode} onClose={close} />
      ) : null}
    </View>
  );
  return (
    <>
      <CashierNotices isSyncBlocked={isSyncBlocked} />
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
      {wide ? null : (
        <OrderBar open={open} steps={steps} menu={menu} choice={choice} isBlocked={isBlocked} />
      )}
      {above === "ongkir" ? (
        <OngkirDialog
          ongkir={open.get().ongkir}
          onSave={(ongkir) => open.change((bill) => ({ ...bill, ongkir }))}
          onClose={close}
        />
      ) : null}
      {cashier.pendingLoad ? <LoadDialog cashier={cashier} /> : null}
      {approval}
    </>
  );
}

function LoadDialog({ cashier }: { cashier: CashierBill }) {
  const { t } = useLang();
  const { open, confirmPendingLoad, dropPendingLoad } = cashier;
  const n = activeLines(open.get().lines).length;
  return (
    <Dialog title={t("loadConfirmTitle")} onClose={dropPendingLoad}>
      <AppText size={15} color={colors.muted} style={styles.question}>
        {fill(t("loadConfirmBody"), { n })}
      </AppText>
      <View style={styles.answers}>
        <AppButton
          variant="secondary"
          fullWidth={false}
          title={t("cancel")}
          onPress={dropPendingLoad}
          style={styles.answer}
        />
        <AppButton
          fullWidth={false}
          title={t("loadAction")}
          onPress={confirmPendingLoad}
          style={styles.answer}
        />
      </View>
    </Dialog>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.bg },
  right: { flexDirection: "row", alignItems: "center", gap: 16 },
  work: { flex: 1, flexDirection: "row" },
  column: { flex: 1 },
  wideColumn: { paddingLeft: 16, paddingRight: 12 },
  note: { marginBottom: 8, marginHorizontal: 12 },
  question: { marginTop: 8, lineHeight: 22 },
  answers: { flexDirection: "row", gap: 8, marginTop: 20 },
  answer: { flex: 1 },
});

import { StyleSheet, View } from "react-native";
import { appAlert } from "../../base/alerts";
import { tr } from "../../base/i18n/lookup";
import { loadReceiptOfTicket } from "../../shop/history/loadReceiptOfTicket";
import {
  type KitchenMenu,
  stationOf,
  ticketTotal,
  unitPriceOf,
} from "../../shop/kitchen/kitchenMenu";
import { printTicket } from "../../shop/kitchen/printTicket";
import {
  elapsedOf,
  type KitchenTicket,
  nextStatusOf,
  shownNo,
  tableOf,
} from "../../shop/kitchen/ticket";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { CircleCheck, Printer, ReceiptText } from "../../ui/icons";
import { Money } from "../../ui/Money";
import { Sheet, SheetPage } from "../../ui/Sheet";
import { colors, useIsWide } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { SECOND_TAP_MS, useIsSettled } from "../../ui/useIsSettled";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { TicketDish } from "./TicketDish";
import { STATION_KEYS, TICKET_STATUS_KEYS } from "./ticketLook";
import type { ShowKitchenNews } from "./useKitchenNews";

type TicketSheetProps = {
  ticket: KitchenTicket;
  menu: KitchenMenu;
  now: number;
  onAdvance: (ticket: KitchenTicket) => void;
  tell: ShowKitchenNews;
  onClose: () => void;
};

/** Shows a kitchen ticket. The cook prints it here or marks it as cooking or ready. */
export function TicketSheet(props: TicketSheetProps) {
  const { ticket, menu, now, onAdvance, tell, onClose } = props;
  const { t } = useLang();
  const wide = useIsWide();
  const [, run] = useBusy();
  const { items, status, time } = ticket;
  const ticketTitle = `${t("kit_ticket")} ${shownNo(ticket)}`;
  const title = [ticketTitle, tableOf(ticket)].filter(Boolean).join(" - ");
  const next = nextStatusOf(ticket);
  // After "Start Cooking", the button becomes "Ready to Serve", which calls the guest. A second tap
  // on it is ignored for a moment.
  const isSettled = useIsSettled(status, status, SECOND_TAP_MS);

  const print = () =>
    run(async () => {
      const { ok } = await printTicket(ticket, menu);
      tell(ok ? "kit_print_ok" : "kit_print_fail");
    });
  const reprint = () =>
    run(async () => {
      onClose();
      const receipt = await loadReceiptOfTicket(ticket, menu);
      if (receipt) openRoute("Receipt", receipt);
      else appAlert(tr("hist_deny_title"), tr("hist_st_void"));
    });

  const foot = (
    <Foot>
      <View style={styles.buttons}>
        <AppButton variant="onNavy" title={t("c_close")} onPress={onClose} style={styles.button} />
        <AppButton
          variant="onNavy"
          icon={wide ? ReceiptText : undefined}
          title={t("c_reprint")}
          onPress={reprint}
          style={styles.button}
        />
        <AppButton
          variant="onNavy"
          icon={wide ? Printer : undefined}
          title={t("kit_print")}
          onPress={print}
          style={styles.button}
        />
      </View>
      {next ? (
        <View pointerEvents={isSettled ? "auto" : "none"}>
          <AppButton
            size="xl"
            title={t(next === "Diproses" ? "kit_cook" : "kit_ready")}
            onPress={() => onAdvance(ticket)}
            style={wide && styles.nextWide}
            textStyle={wide && styles.nextWords}
          />
        </View>
      ) : (
        // Takes the place of the button, so that a second tap does nothing.
        <View style={[styles.done, wide && styles.nextWide]}>
          <CircleCheck size={wide ? 30 : 24} color={colors.white} />
          <AppText weight="bold" size={wide ? 26 : 20} color={colors.white}>
            {t(TICKET_STATUS_KEYS[status])}
          </AppText>
        </View>
      )}
    </Foot>
  );
  return (
    <Sheet place="middle" title={title} onClose={onClose}>
      <SheetPage
        title={title}
        foot={foot}
        right={
          <AppText weight="bold" size={wide ? 24 : 16}>
            {[time, elapsedOf(ticket, now).text].filter(Boolean).join(" - ")}
          </AppText>
        }
      >
        <AppText size={wide ? 18 : 15} style={styles.state}>
          {`${t(STATION_KEYS[stationOf(ticket, menu)])} - ${t("kit_status")}: `}
          <AppText weight="bold" size={wide ? 18 : 15}>
            {t(TICKET_STATUS_KEYS[status]).toUpperCase()}
          </AppText>
        </AppText>
        {items.map((item, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: one dish may stand there twice
          <View key={index} style={styles.dish}>
            <TicketDish
              item={item}
              size={wide ? 28 : 18}
              noteLabel={t("kit_note")}
              right={
                <Money
                  amount={unitPriceOf(item, menu) * item.qty}
                  weight="medium"
                  size={wide ? 18 : 15}
                  style={[styles.price, wide && styles.priceWide]}
                />
              }
            />
          </View>
        ))}
        <View style={[styles.dish, styles.total]}>
          <AppText size={wide ? 16 : 14} color={colors.muted} style={styles.label}>
            {t("kit_total")}
          </AppText>
          <Money amount={ticketTotal(ticket, menu)} weight="bold" size={wide ? 18 : 15} />
        </View>
      </SheetPage>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  state: { marginTop: -6, paddingHorizontal: 4, paddingBottom: 6 },
  dish: {
    marginHorizontal: -12,
    paddingTop: 10,
    paddingBottom: 4,
    paddingHorizontal: 16,
    borderTopWidth: 1,
    borderColor: colors.line,
  },
  price: { paddingTop: 2, paddingLeft: 12 },
  priceWide: { paddingTop: 6 },
  total: { flexDirection: "row", alignItems: "center", gap: 12 },
  label: { flex: 1 },
  buttons: { flexDirection: "row", gap: 8 },
  button: { flex: 1, paddingHorizontal: 6 },
  done: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 10,
    height: 64,
  },
  nextWide: { height: 80 },
  nextWords: { fontSize: 26 },
});

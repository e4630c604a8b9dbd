import { memo } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { type BookingRecord, nextStatus } from "../../shop/bookings/bookingRecord";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ChevronRight } from "../../ui/icons";
import { Panel } from "../../ui/Panel";
import { StateTag } from "../../ui/StateTag";
import { TextLink } from "../../ui/TextLink";
import { colors, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { DELETE_BOOKING_ACCESS } from "./useBookingList";

type BookingCardProps = {
  booking: BookingRecord;
  isEdited: boolean;
  /** True if "Delete" was pressed once. The next press asks for a supervisor's approval. */
  isMarked: boolean;
  onOpen: (booking: BookingRecord) => void;
  onStep: (booking: BookingRecord) => void;
  onEdit: (booking: BookingRecord) => void;
  onDelete: (booking: BookingRecord) => void;
};

const TONES = { Terjadwal: "amber", Datang: "ok", Selesai: "info" } as const;

/**
 * A booking with its buttons. A tap on the text opens the guests' order on the cashier screen, or
 * begins it.
 */
export const BookingCard = memo(function BookingCard(props: BookingCardProps) {
  const { booking, isEdited, isMarked, onOpen, onStep, onEdit, onDelete } = props;
  const { name, tamu, table, phone, note, date, time, status, serverId } = booking;
  const { t } = useLang();
  const wide = useIsWide();
  const next = nextStatus(status);
  return (
    <Panel style={styles.card}>
      <TouchableOpacity
        accessibilityRole="button"
        onPress={() => onOpen(booking)}
        style={styles.row}
      >
        <View style={styles.badge}>
          <AppText weight="bold" size={20} color={colors.navy}>
            {[...name][0]}
          </AppText>
        </View>
        <View style={styles.words}>
          <AppText weight="semibold" size={17} style={styles.title}>
            {`${name} · ${tamu} ${t("guests")} · ${t("c_table")} ${table}`}
          </AppText>
          <AppText color={colors.muted} style={styles.detail}>
            {`${maskPhone(phone)} · ${t("kit_note")}: ${note}`}
          </AppText>
          <View style={styles.state}>
            <AppText weight="semibold" size={15}>
              {`${date} · ${time}`}
            </AppText>
            <StateTag text={status} tone={TONES[status]} />
            {serverId === undefined ? <StateTag text={t("bok_local")} tone="plain" /> : null}
          </View>
        </View>
        <ChevronRight size={22} color={colors.navy} />
      </TouchableOpacity>
      <View style={[styles.buttons, wide && styles.indented]}>
        {/* If there is no next step, this space stays free, so that no button moves. */}
        <View style={styles.place}>
          {next ? (
            <AppButton
              variant="navy"
              title={`→ ${next}`}
              onPress={() => onStep(booking)}
              style={styles.button}
            />
          ) : null}
        </View>
        <View style={styles.place}>
          <AppButton
            variant="secondary"
            title={t(isEdited ? "bok_edited" : "bok_edit")}
            onPress={() => onEdit(booking)}
            style={styles.button}
          />
        </View>
        <TextLink
          title={t(isMarked ? "tbl_confirm_again" : "bok_del")}
          color={colors.red}
          onPress={() => onDelete(booking)}
          style={styles.place}
        />
      </View>
      {isMarked ? (
        <AppText size={13} color={colors.muted} style={wide && styles.indented}>
          {fillPlaceholders(t("void_need_pin"), { r: DELETE_BOOKING_ACCESS })}
        </AppText>
      ) : null}
    </Panel>
  );
});

/**
 * Hides the middle digits of a phone number, because guests may see the screen. If the number has
 * eight digits or fewer, all of them stay readable.
 */
function maskPhone(phone: string): string {
  const digits = phone.replace(/\D/g, "");
  return digits.length < 7 ? phone : `${digits.slice(0, 4)}•••${digits.slice(-4)}`;
}

const styles = StyleSheet.create({
  card: { padding: 14, paddingTop: 12 },
  row: { flexDirection: "row", alignItems: "center", gap: 12 },
  badge: {
    alignItems: "center",
    justifyContent: "center",
    width: 44,
    height: 44,
    borderRadius: 22,
    backgroundColor: colors.navyTint,
  },
  words: { flex: 1, gap: 2 },
  title: { lineHeight: 22 },
  detail: { lineHeight: 20 },
  state: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: 6 },
  buttons: { flexDirection: "row", gap: 8 },
  indented: { marginLeft: 56 },
  place: { flex: 1 },
  button: { height: 44, borderRadius: 12 },
});

import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useState } from "react";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { loadBookings, pullBookings } from "../../shop/bookings/bookingList";
import type { BookingRecord } from "../../shop/bookings/bookingRecord";
import { advanceBooking, deleteBooking } from "../../shop/bookings/bookings";
import { ensureShiftOpen } from "../../shop/drawer/shiftGuard";
import { shiftClosedText } from "../../shop/drawer/tillBlock";
import { useDoublePressFilter } from "../../ui/useDoublePressFilter";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { openTableOrder } from "./openTableOrder";

/**
 * The access right that a supervisor needs to approve the deletion of a booking, if the device
 * checks the PIN itself.
 */
export const DELETE_BOOKING_ACCESS = "order.cancel";

export type BookingList = {
  /** null until the bookings are loaded. */
  bookings: readonly BookingRecord[] | null;
  message: string;
  /** The id of the booking for which "Delete" was pressed once; empty if there is none. */
  markedId: string;
  /** The booking whose deletion a supervisor is being asked to approve. */
  pending: BookingRecord | null;
  readAgain: () => void;
  open: (booking: BookingRecord) => void;
  step: (booking: BookingRecord) => void;
  remove: (booking: BookingRecord) => void;
  /**
   * Closes the dialog that asks for the approval. The booking isn't deleted. The next press on
   * "Delete" opens the dialog again.
   */
  dropPending: () => void;
  approvePending: () => void;
};

export function useBookingList(branchId: string): BookingList {
  const { t } = useLang();
  const load = useCallback(() => loadBookings(branchId), [branchId]);
  const { data, hasFailed, readAgain } = useFreshData(load);
  const [message, setMessage] = useState("");
  const [markedId, setMarkedId] = useState("");
  const [pending, setPending] = useState<BookingRecord | null>(null);
  // Ignores a quick second tap. After one step, the button for the next step is at the same place,
  // and no step can be undone.
  const ignoreDoublePress = useDoublePressFilter();

  useFocusEffect(
    useCallback(() => void pullBookings(branchId).then(readAgain), [branchId, readAgain]),
  );

  const storeChange = useCallback(
    (change: Promise<void>) =>
      change.catch(() => setMessage(t("shift_db_error"))).finally(readAgain),
    [readAgain, t],
  );

  const open = useCallback(
    async (booking: BookingRecord) => {
      const closedText = shiftClosedText();
      if (!(await ensureShiftOpen({ navigate: openRoute }, closedText, setMessage))) return;
      setMessage("");
      const table = booking.table === "-" ? "" : booking.table;
      const isSeated = await openTableOrder(table, { booking, bookings: data ?? [] });
      if (isSeated && booking.status === "Terjadwal")
        await storeChange(advanceBooking(branchId, booking));
    },
    [branchId, data, storeChange],
  );

  const step = useCallback(
    (booking: BookingRecord) => {
      if (branchId === "") setMessage(t("terminal_unbound_hint"));
      else void storeChange(advanceBooking(branchId, booking));
    },
    [branchId, storeChange, t],
  );

  const remove = useCallback(
    (booking: BookingRecord) => {
      if (branchId === "") return setMessage(t("terminal_unbound_hint"));
      const isMarked = booking.id === markedId;
      setMarkedId(booking.id);
      setMessage(
        isMarked ? "" : fillPlaceholders(t("void_need_pin"), { r: DELETE_BOOKING_ACCESS }),
      );
      if (isMarked) setPending(booking);
    },
    [branchId, markedId, t],
  );

  const approvePending = () => {
    setPending(null);
    setMarkedId("");
    setMessage("");
    if (!pending) return;
    const onRefused = (reason: string) => {
      setMessage(reason);
      readAgain();
    };
    void storeChange(deleteBooking(branchId, pending, onRefused));
  };

  return {
    bookings: data,
    markedId,
    pending,
    readAgain,
    remove,
    approvePending,
    message: hasFailed ? t("shift_db_error") : message,
    open: useCallback(
      (booking) => ignoreDoublePress(() => void open(booking)),
      [ignoreDoublePress, open],
    ),
    step: useCallback(
      (booking) => ignoreDoublePress(() => step(booking)),
      [ignoreDoublePress, step],
    ),
    dropPending: () => setPending(null),
  };
}

import { useState } from "react";
import { View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { shopDayOf } from "../../base/time/days";
import { type BookingRecord, TODAY } from "../../shop/bookings/bookingRecord";
import { EmptyState } from "../../ui/EmptyState";
import { CalendarDays } from "../../ui/icons";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { TextLink } from "../../ui/TextLink";
import { useLang } from "../../ui/useLang";
import { BookingCard } from "./BookingCard";
import { BookingListHead } from "./BookingListHead";
import { MoveLinks } from "./MoveLinks";
import type { BookingList } from "./useBookingList";

/**
 * How many bookings are listed at first, and how many each tap on the link adds. Old bookings are
 * never removed automatically, so the whole list would be too long.
 */
const PAGE_SIZE = 50;

type BookingListPanelProps = {
  branchId: string;
  list: BookingList;
  todayOnly: boolean;
  onTodayOnly: (todayOnly: boolean) => void;
  editedId: string;
  onEdit: (booking: BookingRecord) => void;
};

/** The bookings in the order in which they were made or pulled, the latest at the end. */
export function BookingListPanel(props: BookingListPanelProps) {
  const { branchId, list, todayOnly, onTodayOnly, editedId, onEdit } = props;
  const { t } = useLang();
  const [limit, setLimit] = useState(PAGE_SIZE);
  // Until 4 a.m., this is the day before.
  const shopDay = shopDayOf(Date.now());
  const listed = list.bookings?.filter(
    ({ date, day }) => !todayOnly || date === TODAY || day === shopDay,
  );
  const hiddenCount = Math.max(0, (listed?.length ?? 0) - limit);
  return (
    <>
      <BookingListHead
        branchId={branchId}
        count={listed?.length ?? null}
        todayOnly={todayOnly}
        onTodayOnly={onTodayOnly}
      />
      {listed ? null : <LoadingPlaceholder width="100%" height={148} />}
      {listed?.length === 0 ? (
        <View style={{ minHeight: 200 }}>
          <EmptyState icon={CalendarDays} title={t("bok_empty")} />
        </View>
      ) : null}
      {hiddenCount > 0 ? (
        <TextLink
          title={fillPlaceholders(t("bok_earlier"), { n: hiddenCount })}
          onPress={() => setLimit(limit + PAGE_SIZE)}
        />
      ) : null}
      {listed?.slice(hiddenCount).map((booking) => (
        <BookingCard
          key={booking.id}
          booking={booking}
          isEdited={booking.id === editedId}
          isMarked={booking.id === list.markedId}
          onOpen={list.open}
          onStep={list.step}
          onEdit={onEdit}
          onDelete={list.remove}
        />
      ))}
      <MoveLinks />
    </>
  );
}

import { type ComponentType, useState } from "react";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { Sheet } from "../../ui/Sheet";
import { useLang } from "../../ui/useLang";
import { useStateFor } from "../../ui/useStateFor";
import { MergeTablesPage } from "./MergeTablesPage";
import { QuickBookingPage } from "./QuickBookingPage";
import { TableActionsPage } from "./TableActionsPage";
import { EMPTY_BOOKING_DRAFT, type TablePageName, type TablePageProps } from "./tablePages";

const pages: Record<TablePageName, ComponentType<TablePageProps>> = {
  table: TableActionsPage,
  merge: MergeTablesPage,
  booking: QuickBookingPage,
};

/** The sheet with the actions for the tapped table. */
export function TableSheet(props: Omit<TablePageProps, "onPage" | "booking" | "onBooking">) {
  const { t } = useLang();
  const [page, setPage] = useState<TablePageName>("table");
  // Stored here, because a rotation of the tablet mounts the page anew.
  const [booking, setBooking] = useStateFor(page, EMPTY_BOOKING_DRAFT);
  const Page = pages[page];
  return (
    <Sheet
      title={fillPlaceholders(t("tbl_table_no"), { no: props.table.no })}
      onClose={props.onClose}
    >
      <Page {...props} onPage={setPage} booking={booking} onBooking={setBooking} />
    </Sheet>
  );
}

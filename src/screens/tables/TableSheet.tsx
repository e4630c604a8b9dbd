import { type ComponentType, useState } from "react";
import { fill } from "../../base/i18n/fill";
import { Sheet } from "../../ui/Sheet";
import { useLang } from "../../ui/useLang";
import { useStateFor } from "../../ui/useStateFor";
import { MergePage } from "./MergePage";
import { QuickBookingPage } from "./QuickBookingPage";
import { TablePage } from "./TablePage";
import { NO_BOOKING, type TablePageName, type TablePageProps } from "./tablePages";

const pages: Record<TablePageName, ComponentType<TablePageProps>> = {
  table: TablePage,
  merge: MergePage,
  booking: QuickBookingPage,
};

/** The sheet with everything that can be done with the tapped table. */
export function TableSheet(props: Omit<TablePageProps, "onPage" | "booking" | "onBooking">) {
  const { t } = useLang();
  const [page, setPage] = useState<TablePageName>("table");
  // Stored here, because a rotation of the tablet mounts the page anew.
  const [booking, setBooking] = useStateFor(page, NO_BOOKING);
  const Page = pages[page];
  return (
    <Sheet title={fill(t("tbl_table_no"), { no: props.table.no })} onClose={props.onClose}>
      <Page {...props} onPage={setPage} booking={booking} onBooking={setBooking} />
    </Sheet>
  );
}

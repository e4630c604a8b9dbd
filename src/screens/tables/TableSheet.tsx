import { type ComponentType, useState } from "react";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { Sheet } from "../../ui/Sheet";
import { useLang } from "../../ui/useLang";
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
export function TableSheet(props: Omit<TablePageProps, "onPage">) {
  const { t } = useLang();
  const [page, setPage] = useState<TablePageName>("table");
  const Page = pages[page];
  const openPage = (next: TablePageName) => {
    props.onBooking(EMPTY_BOOKING_DRAFT);
    setPage(next);
  };
  return (
    <Sheet
      title={fillPlaceholders(t("tbl_table_no"), { no: props.table.no })}
      onClose={props.onClose}
    >
      <Page {...props} onPage={openPage} />
    </Sheet>
  );
}

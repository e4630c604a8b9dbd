import { type ComponentType, useState } from "react";
import { fill } from "../../base/i18n/fill";
import { Sheet } from "../../ui/Sheet";
import { useLang } from "../../ui/useLang";
import { MergePage } from "./MergePage";
import { QuickBookingPage } from "./QuickBookingPage";
import { TablePage } from "./TablePage";
import type { TablePageName, TablePageProps } from "./tablePages";

const pages: Record<TablePageName, ComponentType<TablePageProps>> = {
  table: TablePage,
  merge: MergePage,
  booking: QuickBookingPage,
};

/** All that can be done with the table that was tapped. */
export function TableSheet(props: Omit<TablePageProps, "onPage">) {
  const { t } = useLang();
  const [page, setPage] = useState<TablePageName>("table");
  const Page = pages[page];
  return (
    <Sheet title={fill(t("tbl_table_no"), { no: props.table.no })} onClose={props.onClose}>
      <Page {...props} onPage={setPage} />
    </Sheet>
  );
}

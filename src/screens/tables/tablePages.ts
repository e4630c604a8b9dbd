import type { FloorTable } from "../../shop/orders/floor";
import type { FloorMap } from "./useFloorMap";

export type TablePageName = "table" | "merge" | "booking";

export const EMPTY_BOOKING_DRAFT = { name: "", time: "", pax: "" };

export type TablePageProps = {
  table: FloorTable;
  floor: FloorMap;
  /** The typed texts of the quick booking. */
  booking: typeof EMPTY_BOOKING_DRAFT;
  onBooking: (booking: typeof EMPTY_BOOKING_DRAFT) => void;
  onPage: (page: TablePageName) => void;
  /** Closes the whole sheet. */
  onClose: () => void;
};

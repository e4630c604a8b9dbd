import type { FloorTable } from "../../shop/orders/floor";
import type { FloorMap } from "./useFloorMap";

/** The name of a page in a table's sheet. */
export type TablePageName = "table" | "merge" | "booking";

export const NO_BOOKING = { name: "", time: "", pax: "" };

export type TablePageProps = {
  table: FloorTable;
  floor: FloorMap;
  /** The typed texts of the quick booking. */
  booking: typeof NO_BOOKING;
  onBooking: (booking: typeof NO_BOOKING) => void;
  onPage: (page: TablePageName) => void;
  /** Closes the whole sheet. */
  onClose: () => void;
};

import type { FloorTable } from "../../shop/orders/floor";
import type { FloorMap } from "./useFloorMap";

/** The pages of a table's sheet. */
export type TablePageName = "table" | "merge" | "booking";

export const NO_BOOKING = { name: "", time: "", pax: "" };

export type TablePageProps = {
  table: FloorTable;
  floor: FloorMap;
  /** As it was typed. */
  booking: typeof NO_BOOKING;
  onBooking: (booking: typeof NO_BOOKING) => void;
  onPage: (page: TablePageName) => void;
  /** Of the whole sheet. */
  onClose: () => void;
};

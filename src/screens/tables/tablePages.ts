import type { FloorTable } from "../../shop/orders/floor";
import type { FloorMap } from "./useFloorMap";

/** The pages of a table's sheet. */
export type TablePageName = "table" | "merge" | "booking";

export type TablePageProps = {
  table: FloorTable;
  floor: FloorMap;
  onPage: (page: TablePageName) => void;
  /** Of the whole sheet. */
  onClose: () => void;
};

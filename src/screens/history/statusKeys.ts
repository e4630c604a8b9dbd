import type { TextKey } from "../../base/i18n/lookup";
import type { HistoryStatus } from "../../shop/history/historyTxn";

export const SALE_STATUS_KEYS: Record<HistoryStatus, TextKey> = {
  Selesai: "hist_st_done",
  Batal: "hist_st_cancel",
  Void: "hist_st_void",
};

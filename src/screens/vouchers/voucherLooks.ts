import type { TextKey } from "../../base/i18n/lookup";
import type { VoucherStatus } from "../../shop/vouchers/voucherStatus";
import { Ban, CalendarX, Check, Clock, type Icon, Lock } from "../../ui/icons";

/** The name, the full text, the colour and the icon of each voucher status. */
export const VOUCHER_LOOKS: Readonly<
  Record<
    VoucherStatus,
    { name: TextKey; words: TextKey; tone: "ok" | "info" | "part" | "no" | "amber"; icon: Icon }
  >
> = {
  tersedia: { name: "vou_available", words: "vou_st_available", tone: "ok", icon: Check },
  terkunci: { name: "vou_locked", words: "vou_st_locked", tone: "info", icon: Lock },
  terpakai: { name: "vou_used", words: "vou_st_used", tone: "part", icon: Ban },
  kadaluwarsa: { name: "vou_expired", words: "vou_st_expired", tone: "no", icon: CalendarX },
  belum_berlaku: { name: "vou_scheduled", words: "vou_st_scheduled", tone: "amber", icon: Clock },
};

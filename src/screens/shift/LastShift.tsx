import { useEffect, useState } from "react";
import type { Lang } from "../../base/i18n/language";
import { hasZone } from "../../base/time/days";
import { getCachedTimezone } from "../../base/time/zone";
import type { Shift } from "../../shop/shifts/shiftLog";
import { holderName } from "../../shop/shifts/staffNames";
import { AppText } from "../../ui/AppText";
import { TotalRow } from "../../ui/TotalRow";
import { useLang } from "../../ui/useLang";

/** Who had the drawer last, and when. */
export function LastShift({ shift }: { shift: Shift | null }) {
  const { t, lang } = useLang();
  const cashier = useCashierOf(shift);
  const state = shift
    ? t(shift.status === "open" ? "dash_shift_open" : "dash_shift_closed")
    : t("shf_no_history");
  return (
    <>
      <AppText accessibilityRole="header" weight="bold" size={18}>
        {t("shf_last")}
      </AppText>
      <TotalRow strong label={t("c_status")} amount={state} />
      <TotalRow label={t("c_cashier")} amount={cashier || "-"} />
      <TotalRow label={t("shf_opened_at")} amount={fmtShift(shift?.clockIn, lang)} />
      <TotalRow label={t("shf_closed_at")} amount={fmtShift(shift?.clockOut, lang)} />
    </>
  );
}

function useCashierOf(shift: Shift | null): string {
  const [name, setName] = useState("");
  useEffect(() => {
    let shown = true;
    const found = shift?.cashierName || (shift?.userId ? holderName(shift.userId) : "");
    void Promise.resolve(found).then((next) => shown && setName(next));
    return () => {
      shown = false;
    };
  }, [shift]);
  return name;
}

/** "22 Des 2026 · 14:05", in the merchant's time zone. */
export function fmtShift(
  stored: string | null | undefined,
  lang: Lang = "id",
  zone?: string,
): string {
  if (!stored) return "-";
  const time = new Date(stored);
  if (Number.isNaN(time.getTime())) return stored;
  const locale = lang === "id" ? "id-ID" : "en-AU";
  const write = (timeZone?: string) => {
    const date = time.toLocaleDateString(locale, {
      day: "numeric",
      month: "short",
      year: "numeric",
      timeZone,
    });
    const clock = time.toLocaleTimeString(locale, {
      hour: "2-digit",
      minute: "2-digit",
      timeZone,
    });
    return `${date} · ${clock.replaceAll(".", ":")}`;
  };
  try {
    return write(hasZone(stored) ? zone?.trim() || getCachedTimezone() : undefined);
  } catch {
    return write();
  }
}

/** The texts and colours of kitchen tickets. */

import type { TextKey } from "../../base/i18n/lookup";
import type { TicketStation } from "../../shop/kitchen/kitchenMenu";
import { shownNo, type TicketStatus } from "../../shop/kitchen/ticket";
import type { VoidedDishes } from "../../shop/kitchen/voidedDishes";
import { tillCodeIfAmbiguous } from "../../shop/sales/ids";
import { joinTexts } from "../../ui/joinTexts";
import { colors } from "../../ui/theme";

export const TICKET_STATUS_KEYS: Readonly<Record<TicketStatus, TextKey>> = {
  Baru: "kit_new",
  Diproses: "kit_proc",
  Selesai: "kit_done",
  Batal: "hist_st_void",
};

export const STATION_KEYS: Readonly<Record<TicketStation, TextKey>> = {
  Dapur: "kit_station_dapur",
  Checker: "kit_station_checker",
};

const SERVED_COLORS = { ground: colors.paleGreen, ink: colors.greenDark };

export const TICKET_HEADER_COLORS: Readonly<Record<TicketStatus, { ground: string; ink: string }>> =
  {
    Baru: { ground: colors.red, ink: colors.white },
    Diproses: { ground: colors.orange, ink: colors.navyDark },
    Selesai: SERVED_COLORS,
    Batal: SERVED_COLORS,
  };

/**
 * Returns the voided dishes as a text, such as "0001 - 2x Kopi". `listed`: the numbers of all
 * tickets. If a ticket of another till has the same number, the text also names the till that sold
 * the voided dishes.
 */
export function describeVoid({ no, dishes }: VoidedDishes, listed: readonly string[] = []): string {
  const dishText = dishes.map(({ name, qty }) => `${qty}x ${name}`).join(", ");
  return joinTexts(
    [joinTexts([shownNo({ no }), tillCodeIfAmbiguous(no, listed)], " "), dishText],
    " - ",
  );
}

/** Formats amounts and times for people in a branch. */

import type { Branch } from "./branches";

/**
 * Rounds to whole units of the currency, so 4.5 AUD is shown as $5.
 */
export const formatMoney = (amount: number, { currency }: Branch) =>
  new Intl.NumberFormat(currency === "AUD" ? "en-AU" : "id-ID", {
    style: "currency",
    currency,
    maximumFractionDigits: 0,
  }).format(amount);

/**
 * Uses the branch's clock, not the server's. A time that can't be parsed throws a RangeError.
 */
export const formatTime = (time: string, { timezone }: Branch) =>
  new Intl.DateTimeFormat("en-GB", {
    timeZone: timezone,
    dateStyle: "medium",
    timeStyle: "short",
  }).format(new Date(time));

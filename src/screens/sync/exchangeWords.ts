import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";
import type { ExchangeWords } from "./useExchange";

const because = (reason: string) => (reason ? ` (${reason})` : "");

/** The detailed messages about pushing and pulling, for the sync screen. */
export const fullWords = (): ExchangeWords => ({
  pushing: tr("sync_push_msg"),
  pulling: tr("sync_pull_msg"),
  pushed: ({ sent, failed }) => fill(tr("sync_push_done"), { s: sent, f: failed }),
  pulled: ({ total, per: { menu = 0, table = 0, member = 0, voucher = 0 } }) =>
    fill(tr("sync_pull_done"), { t: total, m: menu, tb: table, mb: member, v: voucher }),
  pushFailed: (reason) => tr("sync_push_fail") + because(reason),
  pullFailed: (reason) => tr("sync_pull_fail") + because(reason),
});

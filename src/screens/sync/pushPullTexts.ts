import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import type { PushPullTexts } from "./usePushAndPull";

const formatReason = (reason: string) => (reason ? ` (${reason})` : "");

/** The detailed messages about pushing and pulling, for the sync screen. */
export const detailedPushPullTexts = (): PushPullTexts => ({
  pushing: tr("sync_push_msg"),
  pulling: tr("sync_pull_msg"),
  pushed: ({ sent, failed }) => fillPlaceholders(tr("sync_push_done"), { s: sent, f: failed }),
  pulled: ({ total, per: { menu = 0, table = 0, member = 0, voucher = 0 } }) =>
    fillPlaceholders(tr("sync_pull_done"), {
      t: total,
      m: menu,
      tb: table,
      mb: member,
      v: voucher,
    }),
  pushFailed: (reason) => tr("sync_push_fail") + formatReason(reason),
  pullFailed: (reason) => tr("sync_pull_fail") + formatReason(reason),
});

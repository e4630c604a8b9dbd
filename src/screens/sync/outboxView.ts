import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { type RefusedPayment, refusedPaymentOf } from "../../backend/outbox/unsentItems";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { Lang } from "../../base/i18n/language";
import { tr } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import { firstNonNull, type JsonRecord, readNumber, readText } from "../../base/reading";
import { fmtMomentInTz } from "../../base/time/format";

/** An entry of the outbox in words for the user. */
export type OutboxView = Record<"id" | "kind" | "text" | "note" | "time", string> &
  Pick<OutboxItem, "status">;

export function describeOutboxItem(item: OutboxItem, lang: Lang): OutboxView {
  const { id, status, note = "", createdAt } = item;
  return { id, status, note, time: formatStoredTime(createdAt, lang), ...describe(item, lang) };
}

/** Formats a stored time in the merchant's time zone. Returns any other text as it is. */
export function formatStoredTime(stored: string, lang: Lang): string {
  const at = new Date(stored);
  return Number.isNaN(at.getTime()) ? stored : fmtMomentInTz(at, lang);
}

const NAMED = 3;

/**
 * Says for which sales the backend has refused payments. Names the first three, and counts the
 * others.
 */
export function refusedMoneyText(refused: readonly RefusedPayment[], lang: Lang): string {
  const sales = refused
    .slice(0, NAMED)
    .map(({ salesNum, amount }) => `${salesNum} (${rp(amount).replace(" ", "\u00a0")})`);
  const rest = refused.length > NAMED ? [`+${refused.length - NAMED}`] : [];
  return fillPlaceholders(tr("sync_money_refused", lang), { s: [...sales, ...rest].join(", ") });
}

function describe(item: OutboxItem, lang: Lang): Pick<OutboxView, "kind" | "text"> {
  const { kind, payload } = item;
  const refused = refusedPaymentOf(item);
  if (refused) {
    return { kind: tr("sync_kind_sale", lang), text: refusedMoneyText([refused], lang) };
  }
  switch (kind) {
    case "order": {
      const method = readText(payload.method) || tr("sync_kind_sale", lang);
      return {
        kind: tr("sync_kind_sale", lang),
        text: `${method} - ${rp(readNumber(payload.total) || 0)}`,
      };
    }
    case "receipt":
      return {
        kind: tr("sync_kind_receipt", lang),
        text: `Email ${readText(payload.email)} - ${readText(payload.no)}`,
      };
    case "attendance":
      return { kind: tr("sync_kind_att", lang), text: tr("sync_att_desc", lang) };
    default:
      return {
        kind: tr("sync_kind_other", lang),
        text: describeOther(payload, lang) || join(kind, readText(payload.salesNum)),
      };
  }
}

const DEPOSIT_KINDS = ["deposit-refund", "deposit-withdraw", "deposit-topup", "member-deposit"];

function describeOther(payload: JsonRecord, lang: Lang): string {
  const kind = readText(payload.kind);
  const op = readText(payload.op);
  const about = (word: string) => [kind, op].some((name) => name.toLowerCase().includes(word));
  const first = (...names: string[]) => readText(firstNonNull(payload, ...names));

  if (DEPOSIT_KINDS.includes(kind)) {
    const amount = readNumber(firstNonNull(payload, "nominal", "amount"));
    return join(tr("sync_kind_deposit", lang), first("memberId"), amount > 0 ? rp(amount) : "");
  }
  if ([kind, op].some((name) => /^(shift-(open|close)$|be-)/.test(name))) {
    return join(tr("sync_kind_shift", lang), (op || kind).replace(/^be-/, ""));
  }
  if (about("voucher")) {
    return join(tr("sync_kind_voucher", lang), first("kode", "voucherCode", "code", "id"));
  }
  if (kind.toLowerCase().includes("member")) {
    return join(tr("sync_kind_member", lang), first("memberId", "nama", "name"));
  }
  return first("table") || first("rowId");
}

const join = (...parts: string[]) => parts.filter((part) => part !== "").join(" · ");

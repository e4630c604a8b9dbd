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
  return {
    id,
    status,
    note,
    time: formatStoredTime(createdAt, lang),
    ...describeEntry(item, lang),
  };
}

/** Formats a stored time in the merchant's time zone. Returns any other text as it is. */
export function formatStoredTime(stored: string, lang: Lang): string {
  const at = new Date(stored);
  return Number.isNaN(at.getTime()) ? stored : fmtMomentInTz(at, lang);
}

const MAX_NAMED_SALES = 3;

/**
 * Says for which sales the backend has refused payments. Names the first three, and counts the
 * others.
 */
export function refusedPaymentsText(refused: readonly RefusedPayment[], lang: Lang): string {
  const sales = refused
    .slice(0, MAX_NAMED_SALES)
    .map(({ salesNum, amount }) => `${salesNum} (${rp(amount).replace(" ", "\u00a0")})`);
  const rest = refused.length > MAX_NAMED_SALES ? [`+${refused.length - MAX_NAMED_SALES}`] : [];
  return fillPlaceholders(tr("sync_money_refused", lang), { s: [...sales, ...rest].join(", ") });
}

function describeEntry(item: OutboxItem, lang: Lang): Pick<OutboxView, "kind" | "text"> {
  const { kind, payload } = item;
  const refused = refusedPaymentOf(item);
  if (refused) {
    return { kind: tr("sync_kind_sale", lang), text: refusedPaymentsText([refused], lang) };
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
        text: describeOther(payload, lang) || joinParts(kind, readText(payload.salesNum)),
      };
  }
}

const DEPOSIT_KINDS = ["deposit-refund", "deposit-withdraw", "deposit-topup", "member-deposit"];

function describeOther(payload: JsonRecord, lang: Lang): string {
  const kind = readText(payload.kind);
  const op = readText(payload.op);
  const mentions = (word: string) => [kind, op].some((name) => name.toLowerCase().includes(word));
  const readFirst = (...names: string[]) => readText(firstNonNull(payload, ...names));

  if (DEPOSIT_KINDS.includes(kind)) {
    const amount = readNumber(firstNonNull(payload, "nominal", "amount"));
    return joinParts(
      tr("sync_kind_deposit", lang),
      readFirst("memberId"),
      amount > 0 ? rp(amount) : "",
    );
  }
  if ([kind, op].some((name) => /^(shift-(open|close)$|be-)/.test(name))) {
    return joinParts(tr("sync_kind_shift", lang), (op || kind).replace(/^be-/, ""));
  }
  if (mentions("voucher")) {
    return joinParts(tr("sync_kind_voucher", lang), readFirst("kode", "voucherCode", "code", "id"));
  }
  if (kind.toLowerCase().includes("member")) {
    return joinParts(tr("sync_kind_member", lang), readFirst("memberId", "nama", "name"));
  }
  return readFirst("table") || readFirst("rowId");
}

const joinParts = (...parts: string[]) => parts.filter((part) => part !== "").join(" · ");

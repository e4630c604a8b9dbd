import {
  firstNonNull,
  isRecord,
  type JsonRecord,
  readCount,
  readId,
  readRecord,
  readText,
} from "../../base/reading";

/**
 * The prefix of the key that a member gets on this device if they were found among the backend's
 * customers: customer 42 gets the key "MC42".
 */
export const KR_CUSTOMER_ALIAS_PREFIX = "MC";

/** Reads the backend's customer id. Returns null if the value isn't one. */
export function parseCustomerId(value: unknown): number | null {
  return readId(value) || null;
}

export function localMemberKeyForCustomer(customerId: number): string | null {
  const isId = typeof customerId === "number" && parseCustomerId(customerId) !== null;
  return isId ? `${KR_CUSTOMER_ALIAS_PREFIX}${customerId}` : null;
}

export function customerIdFromLocalKey(key: unknown): number | null {
  const [, digits] = /^MC(\d+)$/.exec(readText(key).trim()) ?? [];
  return parseCustomerId(digits);
}

/**
 * Whether a member id can't be sent to the backend as a customer id, because it isn't a number.
 * False if it is empty.
 */
export function isAliasMemberId(memberId: unknown): boolean {
  return readText(memberId).trim() !== "" && parseCustomerId(memberId) === null;
}

/** The member's data in the backend's answer to a payment. */
export type SettleMemberBlock = {
  member?: {
    customerId: number;
    nameMasked: string;
    pointsBalance: number;
    vouchersValid: number;
  };
  /** Why the backend has booked the payment without the member. */
  memberDropped?: string;
};

export function parseSettleMemberBlock(answer: unknown): SettleMemberBlock | null {
  if (!isRecord(answer)) return null;
  const body = isRecord(answer.data) ? answer.data : answer;
  const dropped = body.memberDropped ?? answer.memberDropped;
  const reason = typeof dropped === "string" ? dropped.trim() : "";
  const member = parseMember(readRecord(body.member ?? answer.member));
  if (!member && !reason) return null;
  return { ...(member && { member }), ...(reason && { memberDropped: reason }) };
}

function parseMember(member: JsonRecord): SettleMemberBlock["member"] {
  const customerId = parseCustomerId(firstNonNull(member, "customerId", "customer_id"));
  if (customerId === null) return undefined;
  const countOf = (...names: string[]) => readCount(firstNonNull(member, ...names));
  return {
    customerId,
    nameMasked: readText(firstNonNull(member, "nameMasked", "name_masked")),
    pointsBalance: countOf("pointsBalance", "points_balance"),
    vouchersValid: countOf("vouchersValid", "vouchers_valid"),
  };
}

/**
 * A member's data before or after a payment. A field is null if it is unknown. Two such records are
 * compared to notice changes. `dropped`: the backend has booked the payment without the member.
 */
export type MemberViewSnapshot = {
  customerId: number | null;
  pointsBalance: number | null;
  vouchersValid: number | null;
  dropped: boolean;
};

export function snapshotFromParsed(block: SettleMemberBlock | null): MemberViewSnapshot | null {
  const dropped = Boolean(block?.memberDropped);
  if (!block?.member) {
    return dropped ? { customerId: null, pointsBalance: null, vouchersValid: null, dropped } : null;
  }
  const { customerId, pointsBalance, vouchersValid } = block.member;
  return { customerId, pointsBalance, vouchersValid, dropped };
}

/**
 * Whether the member's data have changed, or the backend has booked the payment without the member.
 * False if one of the two snapshots is missing.
 */
export function isMemberViewChanged(
  previous: MemberViewSnapshot | null | undefined,
  next: MemberViewSnapshot | null | undefined,
): boolean {
  if (!previous || !next) return false;
  const differs = (before: number | null, after: number | null) =>
    before !== null && after !== null && before !== after;
  return (
    next.dropped ||
    previous.customerId !== next.customerId ||
    differs(previous.pointsBalance, next.pointsBalance) ||
    differs(previous.vouchersValid, next.vouchersValid)
  );
}

/**
 * Hides all names after the first one, so that others can't read them: "Sari Dewi Lestari" becomes
 * "Sari D*** L***". A first name of one or two letters is hidden, too.
 */
export function maskMemberName(name: unknown): string {
  const words = readText(name).split(/\s+/).filter(Boolean);
  return words
    .map((word, index) => {
      const letters = [...word];
      if (index === 0) return letters.length > 2 ? word : "***";
      return `${letters[0]}***`;
    })
    .join(" ");
}

/**
 * Whether staff may search for members in the backend. True unless the terminal's settings clearly
 * say no.
 */
export function parseMemberLookupEnabled(posConfig: unknown): boolean {
  const { memberLookupEnabled, posBehaviorSettings, posBehavior } = readRecord(posConfig);
  const nested = readRecord(isRecord(posBehaviorSettings) ? posBehaviorSettings : posBehavior);
  const flag = memberLookupEnabled ?? nested.memberLookupEnabled ?? true;
  return !/^(false|0|tidak|no)$/i.test(readText(flag).trim());
}

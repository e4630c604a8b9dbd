/**
 * Whether a payment method, by any of its names, puts money into the drawer. "Non-Tunai" and
 * "Non-Cash" are card payments.
 */
export function isCash(method: string | null): boolean {
  const name = (method ?? "").toLowerCase().replace(/[^a-z]/g, "");
  return /(?<!non)(cash|tunai)/.test(name);
}

/**
 * Whether `method` is cash, or the guest gets change. If a bill was paid by several methods,
 * `method` is usually only the last one. So guests may have paid a part in cash even if this
 * returns false.
 */
export function movesCash({ method = "", change = 0 }: { method?: string; change?: number }) {
  return isCash(method) || change > 0;
}

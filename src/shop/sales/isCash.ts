/** Whether a way to pay, by any of its names, puts money into the drawer. "Non-Tunai" and "Non-Cash" are cards. */
export function isCash(method: string | null): boolean {
  const name = (method ?? "").toLowerCase().replace(/[^a-z]/g, "");
  return /(?<!non)(cash|tunai)/.test(name);
}

/** Whether the drawer has a part in a payment: cash has closed it, or some that was taken before goes back. */
export function movesCash({ method = "", change = 0 }: { method?: string; change?: number }) {
  return isCash(method) || change > 0;
}

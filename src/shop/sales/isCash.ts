/** Whether a way to pay, by any of its names, puts money into the drawer. "Non-Tunai" and "Non-Cash" are cards. */
export function isCash(method: string | null): boolean {
  const name = (method ?? "").toLowerCase().replace(/[^a-z]/g, "");
  return /(?<!non)(cash|tunai)/.test(name);
}

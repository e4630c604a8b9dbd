/**
 * Whether an address can be given to others and opened here: over a safe line, or on this machine, where
 * nobody listens in.
 */
export function isSafeAddress(address: string): boolean {
  return /^(https:\/\/.|http:\/\/(localhost|127\.0\.0\.1)(:\d+)?\/).*$/i.test(address.trim());
}

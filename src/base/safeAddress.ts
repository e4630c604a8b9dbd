/**
 * Whether what lies at a web address comes over a safe line. As for browsers, that is also what this device
 * serves itself.
 */
export function isSafeAddress(address: string): boolean {
  return /^(https:\/\/.|http:\/\/(localhost|127\.0\.0\.1)(:\d+)?(\/|$)).*$/i.test(address);
}

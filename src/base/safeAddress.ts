/** Whether a web address is safe to share and to open: it uses HTTPS, or it is on this device. */
export function isSafeUrl(address: string): boolean {
  return /^(https:\/\/.|http:\/\/(localhost|127\.0\.0\.1)(:\d+)?\/).*$/i.test(address.trim());
}

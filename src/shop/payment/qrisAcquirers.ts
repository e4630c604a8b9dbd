/**
 * The companies that the QRIS screen can name. The name is only decoration: it depends on the
 * amount, not on who receives the money. Each company has a text with the key `qris_acq_` + code.
 */
export const QRIS_ACQUIRERS = [
  "qrisbni",
  "qrisbri",
  "qriscimb",
  "qrisdki",
  "qrisqel",
  "qrisgpay",
  "qrisnobu",
  "qrisshopee",
  "qrisyukk",
] as const;

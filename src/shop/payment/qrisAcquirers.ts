/**
 * The companies that may receive a QRIS payment. Each has a text with the key `qris_acq_` + code.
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

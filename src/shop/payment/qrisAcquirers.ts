/** Who may have taken in a QRIS payment. Each has a text, `qris_acq_` and its code. */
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

/**
 * The mobile wallets. The pay screen shows those that the merchant accepts, in this sequence. An id
 * has only small letters. Each wallet needs a text for receipts, with the key `suc_m_` + id.
 */
export const WALLETS = [
  { id: "ovo", name: "OVO" },
  { id: "gopay", name: "GoPay" },
  { id: "dana", name: "DANA" },
  { id: "qris", name: "QRIS" },
  { id: "shopeepay", name: "ShopeePay" },
] as const;

/** Other names that saved sales and the backend use for wallets. */
const OTHER_WORDS = ["shopee", "wallet", "online"];

/** Finds the name of a wallet in a payment method that is written in small letters. */
export const WALLET_WORDS = new RegExp([...WALLETS.map(({ id }) => id), ...OTHER_WORDS].join("|"));

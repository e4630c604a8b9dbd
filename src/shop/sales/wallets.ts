/**
 * In the order of the pay screen. An id has small letters alone, and a text for receipts under `suc_m_` and the id.
 */
export const WALLETS = [
  { id: "ovo", name: "OVO" },
  { id: "gopay", name: "GoPay" },
  { id: "dana", name: "DANA" },
  { id: "qris", name: "QRIS" },
  { id: "shopeepay", name: "ShopeePay" },
] as const;

/** Stored sales and the merchant's server have other words for them, too. */
const OTHER_WORDS = ["shopee", "wallet", "online"];

/** Finds a wallet in the name of a way to pay, in small letters. */
export const WALLET_WORDS = new RegExp([...WALLETS.map(({ id }) => id), ...OTHER_WORDS].join("|"));

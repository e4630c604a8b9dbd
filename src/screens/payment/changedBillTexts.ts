/** The text table has no words for these. */
export const changedBillTexts = {
  id: {
    changed: "Bill ini sudah dibayar sebagian",
    advice: "Isinya berubah sejak itu. Catat menu tambahan sebagai order sendiri.",
  },
  en: {
    changed: "This bill was paid in part",
    advice: "It has changed since. Take the new dishes as an order of their own.",
  },
};

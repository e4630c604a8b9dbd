import {
  filterOnlineWallets,
  PAYMENT_METHODS_DEFAULT,
  type PaymentMethodFlags,
  parsePaymentMethods,
} from "./paymentMethods";

test.each<[unknown, Partial<PaymentMethodFlags>]>([
  [null, {}],
  ["qris", {}],
  [{ qris: "Tidak" }, { qrisEnabled: false }],
  [{ qrisEnabled: null, qris: false }, { qrisEnabled: false }],
  [{ gpayEnabled: "maybe", gopay: "no" }, { gpayEnabled: false }],
  [{ paymentSettings: { qrisEnabled: true }, qrisEnabled: false }, {}],
  [{ paymentMethods: { cod: "1" }, cod: 0 }, {}],
  [{ cod: 0, pos: { cod: 1 } }, { codEnabled: false }],
  [{ posBehavior: { paymentMethods: { cod: 0 }, cod: 1 } }, { codEnabled: false }],
  [{ payment: { manual_transfer: "0" } }, { manualTransferEnabled: false }],
])("%j switches off %j", (config, off) => {
  expect(parsePaymentMethods(config)).toEqual({ ...PAYMENT_METHODS_DEFAULT, ...off });
});

test("QRIS isn't offered if it is switched off", () => {
  const wallets = [{ id: "ovo" }, { id: "qris" }, { id: "dana" }];
  const off = { ...PAYMENT_METHODS_DEFAULT, qrisEnabled: false };
  expect(filterOnlineWallets(wallets, off)).toEqual([{ id: "ovo" }, { id: "dana" }]);
  expect(filterOnlineWallets(wallets, PAYMENT_METHODS_DEFAULT)).toBe(wallets);
  expect(filterOnlineWallets(wallets)).toBe(wallets);
});

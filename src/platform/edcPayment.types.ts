/**
 * Starts a payment app that is installed on this device, and returns its answer. `extras`: the
 * texts that the payment app gets. If the payment wasn't approved, the answer has no
 * `approvalCode`. Rejects if the payment app can't be started, or if its answer can't be read.
 */
export type CallPaymentApp = (
  packageName: string,
  extras: Readonly<Record<string, string>>,
) => Promise<Readonly<Record<string, unknown>>>;

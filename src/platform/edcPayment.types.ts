/**
 * Starts another app on this device and returns its answer. `extras`: the texts that are passed to
 * it. Rejects if the app can't be started.
 */
export type CallPaymentApp = (
  packageName: string,
  extras: Readonly<Record<string, string>>,
) => Promise<Readonly<Record<string, unknown>>>;

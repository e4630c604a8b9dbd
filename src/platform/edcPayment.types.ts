/**
 * Starts another app on this device, with texts that it is told, and gives back what it answers. Rejects
 * when it can't be started.
 */
export type AskBankApp = (
  packageName: string,
  extras: Readonly<Record<string, string>>,
) => Promise<Readonly<Record<string, unknown>>>;

/** What is fixed when the app is built. A setting that is absent is the empty text. */
export type BuildSettings = {
  /** The merchant's server. When it is set, the app talks to it and to no other. */
  apiBaseUrl: string;
  /** The terminal API, where it has an address of its own. */
  terminalApiBaseUrl: string;
  /** "1": every request is answered from the built-in examples and nothing is sent. */
  dummy: string;
  /** The PIN that the demo cashier gets on a new device; without it there is no such PIN. */
  demoPin: string;
  /** Where shops get help, as it is to be read; without it the app names no number. */
  supportPhone: string;
  /** Where a browser posts what a network printer is to get: it can't reach the printer itself. */
  printerUrl: string;
};

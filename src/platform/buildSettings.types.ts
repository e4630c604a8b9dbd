/**
 * Settings that are fixed when the app is built. In a browser, the server that sends the page can
 * replace them. A missing setting is an empty text.
 */
export type BuildSettings = {
  /** The address of the merchant's server. If set, users can't choose another one. */
  apiBaseUrl: string;
  /** The address of the terminal API, if it differs from `apiBaseUrl`. */
  terminalApiBaseUrl: string;
  /**
   * If "1" and `apiBaseUrl` is empty, the app works without a backend, and uses built-in examples
   * for some answers.
   */
  dummy: string;
  /**
   * The demo cashier's first PIN on a device, for example to clock in. It can't be used to sign in.
   * If empty, there is no such PIN.
   */
  demoPin: string;
  /** The support phone number, as it is shown to shops. If empty, the app shows none. */
  supportPhone: string;
  /**
   * The address to which a browser sends documents for network printers, because it can't reach a
   * printer itself.
   */
  printerUrl: string;
};

/** Whether a text is the address of a web page. Any other may start another app, or run as a script. */
export const isWebAddress = (url: string) => /^https?:\/\/[^/\s]/i.test(url);

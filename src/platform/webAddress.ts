/**
 * Whether a text is the address of a web page. Opening any other address could start another app or
 * run a script.
 */
export const isWebAddress = (url: string) => /^https?:\/\/[^/\s]/i.test(url);

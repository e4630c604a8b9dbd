/** Opens a web page in the system's browser. Check the address with `isWebAddress` first. */
export type OpenInBrowser = (url: string) => void;

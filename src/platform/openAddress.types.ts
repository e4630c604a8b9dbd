/** Shows a web page in the system's browser. Only for addresses of web pages (`isWebAddress`). */
export type OpenAddress = (url: string) => void;

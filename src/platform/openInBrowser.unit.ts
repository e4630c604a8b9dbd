import type { OpenInBrowser } from "./openInBrowser.types";

export const unitOpenedPages: string[] = [];

export const openInBrowser: OpenInBrowser = (url) => {
  unitOpenedPages.push(url);
};

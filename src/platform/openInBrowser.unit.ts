import type { OpenInBrowser } from "./openInBrowser.types";

export const unitOpened: string[] = [];

export const openInBrowser: OpenInBrowser = (url) => {
  unitOpened.push(url);
};

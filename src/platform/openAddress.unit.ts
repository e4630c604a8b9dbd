import type { OpenInBrowser } from "./openAddress.types";

export const unitOpened: string[] = [];

export const openInBrowser: OpenInBrowser = (url) => {
  unitOpened.push(url);
};

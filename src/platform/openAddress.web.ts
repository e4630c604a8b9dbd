import type { OpenInBrowser } from "./openAddress.types";

export const openInBrowser: OpenInBrowser = (url) => {
  window.open(url, "_blank", "noopener");
};

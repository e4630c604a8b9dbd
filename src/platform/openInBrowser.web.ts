import type { OpenInBrowser } from "./openInBrowser.types";

export const openInBrowser: OpenInBrowser = (url) => {
  window.open(url, "_blank", "noopener");
};

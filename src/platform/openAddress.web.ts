import type { OpenAddress } from "./openAddress.types";

export const openAddress: OpenAddress = (url) => {
  window.open(url, "_blank", "noopener");
};

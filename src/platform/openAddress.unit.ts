import type { OpenAddress } from "./openAddress.types";

export const unitOpened: string[] = [];

export const openAddress: OpenAddress = (url) => {
  unitOpened.push(url);
};

import type { PinHasher } from "./pinHasher.types";

/** Browsers are fast enough without one. */
export const pinHasher: PinHasher | null = null;

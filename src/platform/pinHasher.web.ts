import type { PinHasher } from "./pinHasher.types";

/** null: JavaScript in browsers is fast enough. */
export const pinHasher: PinHasher | null = null;

import type { NativePinHasher } from "./nativePinHasher.types";

/** null: JavaScript in browsers is fast enough. */
export const nativePinHasher: NativePinHasher | null = null;

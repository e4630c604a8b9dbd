import type { NativePinHasher } from "./pinHasher.types";

/** null: JavaScript in browsers is fast enough. */
export const nativePinHasher: NativePinHasher | null = null;

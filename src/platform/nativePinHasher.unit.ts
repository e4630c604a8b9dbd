import type { NativePinHasher } from "./nativePinHasher.types";

export const nativePinHasher: NativePinHasher | null = null;

import type { NativePinHasher } from "./pinHasher.types";

export const nativePinHasher: NativePinHasher | null = null;

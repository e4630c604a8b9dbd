import type { PinHasher } from "./pinHasher.types";

export const pinHasher: PinHasher | null = null;

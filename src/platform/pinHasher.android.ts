import { requireOptionalNativeModule } from "expo";
import type { PinHasher } from "./pinHasher.types";

/** null if the build lacks the native module. */
export const pinHasher = requireOptionalNativeModule<PinHasher>("TamboruPins");

import { requireOptionalNativeModule } from "expo";
import type { PinHasher } from "./pinHasher.types";

/** null in a build without the module. */
export const pinHasher = requireOptionalNativeModule<PinHasher>("TamboruPins");

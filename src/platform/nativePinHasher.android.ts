import { requireOptionalNativeModule } from "expo";
import type { NativePinHasher } from "./nativePinHasher.types";

/** The functions of the app's own Android module; null if the build lacks that module. */
export const nativePinHasher = requireOptionalNativeModule<NativePinHasher>("TamboruPins");

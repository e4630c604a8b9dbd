import { getRandomValues } from "expo-crypto";

// Adds secure random numbers, which the JavaScript engine on Android lacks.
if (!globalThis.crypto?.getRandomValues) {
  Object.defineProperty(globalThis, "crypto", { value: { getRandomValues }, configurable: true });
}

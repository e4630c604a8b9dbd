import { getRandomValues } from "expo-crypto";

// The device's JavaScript engine has no source of secure random numbers of its own.
if (!globalThis.crypto?.getRandomValues) {
  Object.defineProperty(globalThis, "crypto", { value: { getRandomValues }, configurable: true });
}

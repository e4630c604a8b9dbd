import type { BuildSettings } from "./buildSettings.types";

// Each variable is written out in full, because the bundler replaces exactly this expression with
// the value.
export const builtInSettings: BuildSettings = {
  apiBaseUrl: process.env.EXPO_PUBLIC_API_BASE_URL?.trim() ?? "",
  terminalApiBaseUrl: process.env.EXPO_PUBLIC_TERMINAL_API_BASE_URL?.trim() ?? "",
  dummy: process.env.EXPO_PUBLIC_DUMMY?.trim() ?? "",
  demoPin: process.env.EXPO_PUBLIC_DEMO_PIN?.trim() ?? "",
  supportPhone: process.env.EXPO_PUBLIC_SUPPORT_PHONE?.trim() ?? "",
  // Only the server that serves the web app can set it.
  printerUrl: "",
};

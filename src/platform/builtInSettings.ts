import type { BuildSettings } from "./buildSettings.types";

// Each one is written out: the bundler puts the value in where it finds exactly this expression.
export const builtInSettings: BuildSettings = {
  apiBaseUrl: process.env.EXPO_PUBLIC_API_BASE_URL?.trim() ?? "",
  terminalApiBaseUrl: process.env.EXPO_PUBLIC_TERMINAL_API_BASE_URL?.trim() ?? "",
  dummy: process.env.EXPO_PUBLIC_DUMMY?.trim() ?? "",
  demoPin: process.env.EXPO_PUBLIC_DEMO_PIN?.trim() ?? "",
  supportPhone: process.env.EXPO_PUBLIC_SUPPORT_PHONE?.trim() ?? "",
  // Only the server that hands out the web app can know it.
  printerUrl: "",
};

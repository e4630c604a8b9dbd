import type { BuildSettings } from "./buildSettings.types";
import { builtInSettings } from "./builtInSettings";

/** A server that hands out the web app may send settings with the page. They win. */
const { tamboruSettings } = globalThis as { tamboruSettings?: Partial<BuildSettings> };

export const buildSettings: BuildSettings = { ...builtInSettings, ...tamboruSettings };

import type { BuildSettings } from "./buildSettings.types";
import { builtInSettings } from "./builtInSettings";

/** Settings that a server has sent with the page. They replace the built-in ones. */
const { tamboruSettings } = globalThis as { tamboruSettings?: Partial<BuildSettings> };

export const buildSettings: BuildSettings = { ...builtInSettings, ...tamboruSettings };

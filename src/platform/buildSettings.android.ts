/*
 * Uses the settings from the build unchanged; nothing replaces them at run time.
 */
import type { BuildSettings } from "./buildSettings.types";
import { builtInSettings } from "./builtInSettings";

export const buildSettings: BuildSettings = builtInSettings;

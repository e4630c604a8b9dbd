const { withAppBuildGradle } = require("expo/config-plugins");

const FILES = ["releaseSigning.gradle", "releaseWithoutLint.gradle", "builtInSettings.gradle"];

/**
 * Adds the build rules in `FILES` to the end of the Android app's build file, where they override
 * those of the template.
 */
module.exports = (config) =>
  withAppBuildGradle(config, (mod) => {
    for (const file of FILES) {
      const line = `apply from: "../../plugins/${file}"`;
      if (!mod.modResults.contents.includes(line)) mod.modResults.contents += `\n${line}\n`;
    }
    return mod;
  });

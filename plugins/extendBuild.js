const { withAppBuildGradle } = require("expo/config-plugins");

const FILES = ["ownKey.gradle", "builtInSettings.gradle"];

/** Adds our own rules at the end of the app's build file, where they overrule the template's. */
module.exports = (config) =>
  withAppBuildGradle(config, (mod) => {
    for (const file of FILES) {
      const line = `apply from: "../../plugins/${file}"`;
      if (!mod.modResults.contents.includes(line)) mod.modResults.contents += `\n${line}\n`;
    }
    return mod;
  });

const { withAppBuildGradle } = require("expo/config-plugins");

const OWN_KEY = 'apply from: "../../plugins/ownKey.gradle"';

/** At the end, where it overrules the key that the template names for a release. */
module.exports = (config) =>
  withAppBuildGradle(config, (mod) => {
    const { contents } = mod.modResults;
    if (!contents.includes(OWN_KEY)) mod.modResults.contents = `${contents}\n${OWN_KEY}\n`;
    return mod;
  });

const { copyFileSync, mkdirSync } = require("node:fs");
const path = require("node:path");
const { AndroidConfig, withAndroidManifest, withDangerousMod } = require("expo/config-plugins");

const RULES = "data_extraction_rules";

/**
 * Members, sales and PIN hashes stay on the tablet. From Android 12 on, `allowBackup` alone doesn't keep them
 * from a new one that is set up as a copy.
 */
module.exports = (config) => withRulesFile(withRulesNamed(config));

const withRulesNamed = (config) =>
  withAndroidManifest(config, (mod) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(mod.modResults);
    application.$["android:dataExtractionRules"] = `@xml/${RULES}`;
    return mod;
  });

const withRulesFile = (config) =>
  withDangerousMod(config, [
    "android",
    (mod) => {
      const folder = path.join(mod.modRequest.platformProjectRoot, "app/src/main/res/xml");
      mkdirSync(folder, { recursive: true });
      copyFileSync(path.join(__dirname, `${RULES}.xml`), path.join(folder, `${RULES}.xml`));
      return mod;
    },
  ]);

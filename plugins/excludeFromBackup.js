const { copyFileSync, mkdirSync } = require("node:fs");
const path = require("node:path");
const { AndroidConfig, withAndroidManifest, withDangerousMod } = require("expo/config-plugins");

const RULES = "data_extraction_rules";

/**
 * Excludes the app's data from Android's backups and device transfers: members, sales and PIN
 * hashes must stay on the tablet. From Android 12 on, `allowBackup` alone doesn't prevent the
 * transfer to a new tablet.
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

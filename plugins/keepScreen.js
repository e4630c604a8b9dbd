const { AndroidConfig, withAndroidManifest } = require("expo/config-plugins");

/**
 * Changes of the device during which the screen stays as it is. For others Android starts it anew, even in the middle
 * of a payment. A barcode scanner that is connected changes `navigation`. `density` is left out, because React Native
 * would keep the old size of all texts.
 */
const CHANGES = [
  "navigation",
  "touchscreen",
  "fontScale",
  "fontWeightAdjustment",
  "locale",
  "layoutDirection",
  "grammaticalGender",
  "colorMode",
  "mcc",
  "mnc",
];

module.exports = (config) =>
  withAndroidManifest(config, (mod) => {
    const activity = AndroidConfig.Manifest.getMainActivityOrThrow(mod.modResults);
    const known = activity.$["android:configChanges"]?.split("|") ?? [];
    activity.$["android:configChanges"] = [...new Set([...known, ...CHANGES])].join("|");
    return mod;
  });

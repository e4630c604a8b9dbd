const { AndroidConfig, withAndroidManifest } = require("expo/config-plugins");

/**
 * Changes of the device after which Android keeps the app's screen, in addition to those in Expo's
 * template. After any other change, Android restarts the screen, even during a payment. Connecting
 * a barcode scanner changes `navigation`. `density` is left out, because React Native would keep
 * all texts at their old size.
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

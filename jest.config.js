const { displayName, ...preset } = require("jest-expo/android/jest-preset");

// The device's own time zone, in which many times are shown.
process.env.TZ = "UTC";

module.exports = {
  ...preset,
  roots: ["<rootDir>/src", "<rootDir>/demo", "<rootDir>/plugins"],
  // A busy machine may take long for what is quick elsewhere.
  testTimeout: 20_000,
  testMatch: ["**/*.test.ts?(x)"],
  // What the device offers has a variant of its own for these tests: real SQLite in a file, a store
  // that can be slow or refuse.
  haste: { ...preset.haste, defaultPlatform: "unit", platforms: ["unit", "android", "native"] },
  moduleNameMapper: {
    ...preset.moduleNameMapper,
    "^lucide-react-native/icons/(.*)$":
      "<rootDir>/node_modules/lucide-react-native/dist/cjs/icons/$1.js",
  },
  setupFiles: [
    "<rootDir>/tests/unit/workingTime.js",
    "<rootDir>/tests/unit/keepNodeNetwork.js",
    ...preset.setupFiles,
  ],
  setupFilesAfterEnv: [
    "<rootDir>/tests/unit/restoreNodeNetwork.js",
    "<rootDir>/tests/unit/loadComponents.js",
  ],
};

const { displayName, ...preset } = require("jest-expo/android/jest-preset");

// The time zone of the simulated device. The app shows most dates and times in this zone.
process.env.TZ = "UTC";

module.exports = {
  ...preset,
  roots: ["<rootDir>/src", "<rootDir>/demo", "<rootDir>/plugins"],
  // Long enough for a busy machine.
  testTimeout: 20_000,
  // A failed test may leave its backend open, which would keep Jest running after the last test.
  forceExit: true,
  testEnvironment: "<rootDir>/tests/unit/unitDevice.js",
  testMatch: ["**/*.test.ts?(x)"],
  // Modules in `src/platform/` have a variant for these tests (`.unit.ts`), such as real SQLite in
  // a file, and a store that can be slow or fail.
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

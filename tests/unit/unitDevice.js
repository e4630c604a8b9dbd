const { testEnvironment } = require("jest-expo/android/jest-preset");

/** The test environment of each test file. When a file has ended, so have its timers. */
module.exports = class UnitDevice extends require(testEnvironment) {
  async teardown() {
    this.global.endTimers();
    await super.teardown();
  }
};

const { testEnvironment } = require("jest-expo/android/jest-preset");

/**
 * For test files whose device shall not have UTC's clocks: `@jest-environment` names this file. The time zone is
 * that of the process, which the tests themselves can't change.
 */
module.exports = class DeviceInJakarta extends require(testEnvironment) {
  async setup() {
    this.zone = process.env.TZ;
    process.env.TZ = "Asia/Jakarta";
    await super.setup();
  }

  async teardown() {
    process.env.TZ = this.zone;
    await super.teardown();
  }
};

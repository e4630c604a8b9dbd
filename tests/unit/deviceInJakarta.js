const UnitDevice = require("./unitDevice");

/**
 * A test environment with Jakarta's time zone instead of UTC. A test file chooses it by naming this
 * file as its `@jest-environment`. Tests can't change the time zone themselves, because it belongs
 * to the whole process.
 */
module.exports = class DeviceInJakarta extends UnitDevice {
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

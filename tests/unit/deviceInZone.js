const UnitDevice = require("./unitDevice");

/**
 * Creates a test environment with another time zone than UTC, such as `deviceInJakarta.js`. Tests
 * can't change the time zone themselves, because it belongs to the whole process.
 */
module.exports = (zone) =>
  class DeviceInZone extends UnitDevice {
    async setup() {
      this.formerZone = process.env.TZ;
      process.env.TZ = zone;
      await super.setup();
    }

    async teardown() {
      process.env.TZ = this.formerZone;
      await super.teardown();
    }
  };

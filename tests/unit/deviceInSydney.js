/** A test file chooses this time zone by naming this file as its `@jest-environment`. */
module.exports = require("./deviceInZone")("Australia/Sydney");

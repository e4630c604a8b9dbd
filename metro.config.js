const { getDefaultConfig } = require("expo/metro-config");

const config = getDefaultConfig(__dirname);

// The browser's SQLite is a WebAssembly file, which Metro has to copy instead of parse.
config.resolver.assetExts.push("wasm");

module.exports = config;

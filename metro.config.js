const { getDefaultConfig } = require("expo/metro-config");

const config = getDefaultConfig(__dirname);

// The browser's SQLite is a WebAssembly file, which Metro has to copy instead of parse.
config.resolver.assetExts.push("wasm");

// A module runs when it is first used. All of them at once would hold up the first screen.
config.transformer.getTransformOptions = async () => ({ transform: { inlineRequires: true } });

module.exports = config;

const { getDefaultConfig } = require("expo/metro-config");

const config = getDefaultConfig(__dirname);

// The browser's SQLite is a WebAssembly file, which Metro has to copy instead of parse.
config.resolver.assetExts.push("wasm");

// Runs each module when it is first used. Running all of them at the start would delay the first
// screen.
config.transformer.getTransformOptions = async () => ({ transform: { inlineRequires: true } });

module.exports = config;

const { getDefaultConfig } = require("expo/metro-config");

const config = getDefaultConfig(__dirname);

// The browser's SQLite is a WebAssembly file, which Metro has to copy instead of parse.
config.resolver.assetExts.push("wasm");

// Runs each module when it is first used. Running all of them at the start would delay the first
// screen.
config.transformer.getTransformOptions = async () => ({ transform: { inlineRequires: true } });

// Gives each combination of settings a cache of its own. Metro writes their values into the cached
// files, so a build could otherwise contain the backend address of an earlier one.
const settings = Object.entries(process.env).filter(([name]) => name.startsWith("EXPO_PUBLIC_"));
config.cacheVersion = JSON.stringify(settings.sort());

module.exports = config;

// Keeps Node's network functions, so that tests can send real HTTP requests. React Native's test
// setup replaces them with functions that need a device. This file runs before that setup, and
// `restoreNodeNetwork.js` after it.
const names = ["fetch", "Headers", "Request", "Response", "FormData", "URL", "URLSearchParams"];
names.push("AbortController", "AbortSignal");

globalThis.nodeNetwork = Object.fromEntries(names.map((name) => [name, globalThis[name]]));

// React Native's test setup replaces the network functions by ones that need a device. This file runs
// before it, and restoreNodeNetwork.js after it, so that tests speak real HTTP.
const names = ["fetch", "Headers", "Request", "Response", "FormData", "URL", "URLSearchParams"];
names.push("AbortController", "AbortSignal");

globalThis.nodeNetwork = Object.fromEntries(names.map((name) => [name, globalThis[name]]));

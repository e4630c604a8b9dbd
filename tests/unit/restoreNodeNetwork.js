for (const [name, value] of Object.entries(globalThis.nodeNetwork)) {
  Object.defineProperty(globalThis, name, { value, configurable: true, writable: true });
}

// Node 20 has no `WebSocket` of its own.
Object.defineProperty(globalThis, "WebSocket", { get: () => require("ws"), configurable: true });

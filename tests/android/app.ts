/**
 * Runs the Android app's code in Node. `tablet.ts` starts this file in a process of its own. The
 * other files here replace what the code calls on a tablet.
 */

import { readFileSync } from "node:fs";
import vm from "node:vm";
import { createExpo } from "./expoModules";
import { type NativeCall, readAndroidPackages } from "./nativeModule";
import { createReactNativeModules } from "./reactNativeModules";
import { createScreen } from "./screen";

/**
 * An event for the button or field with this name. Without `name`, the event is for the whole app.
 * Without `event`, the test only wants to read the screen.
 */
export type Request = { name?: string | RegExp; event?: string; details?: object };

export type Message = { answer: string | string[] } | { error: string } | { call: NativeCall };

const [, , bundle = "", folder = ""] = process.argv;

const send = (message: Message) => process.send?.(message);
const sendError = (error: unknown) =>
  send({ error: (error as Error | undefined)?.stack ?? String(error) });
process.on("uncaughtException", sendError);
process.on("unhandledRejection", sendError);
process.on("disconnect", () => process.exit());

const ERROR_LEVEL = 3;
/** The app only warns if it has no secure random numbers. */
const RANDOM_WARNING = "[uuidv7]";

/** The app's own modules that Android can call. */
// biome-ignore lint/suspicious/noExplicitAny: each module has other functions.
const callable: Record<string, () => any> = {};
const emit = (event: string, details: object) =>
  callable.RCTDeviceEventEmitter?.().emit(event, details);

const packages = readAndroidPackages();
const screen = createScreen();

process.on("message", ({ name, event, details = {} }: Request) => {
  if (!event) send({ answer: screen.readTexts() });
  else send({ answer: name ? screen.use(name, event, details) : emit(event, details) });
});

/** Makes long waits ten times longer. On a busy machine, the app would otherwise log timeouts. */
const setPatientTimeout = (work: (...args: unknown[]) => void, ms = 0, ...args: unknown[]) =>
  setTimeout(work, ms < 5000 ? ms : 10 * ms, ...args);

const { Collator, DateTimeFormat, NumberFormat, getCanonicalLocales } = Intl;
// Has only what the JavaScript engine on Android and React Native's native code provide.
const globals = vm.createContext({
  // Otherwise React Native replaces promises, and nobody learns of those that reject unseen.
  HermesInternal: { hasPromise: () => true },
  RN$Bridgeless: true,
  RN$registerCallableModule: (name: string, load: () => unknown) => {
    callable[name] = load;
  },
  RN$handleException: (error: unknown) => {
    sendError(error);
    return true;
  },
  __turboModuleProxy: createReactNativeModules(packages, emit, sendError),
  nativeModuleProxy: {},
  nativeFabricUIManager: screen.renderer,
  nativeLoggingHook: (text: string, level: number) => {
    if (level >= ERROR_LEVEL || text.startsWith(RANDOM_WARNING)) sendError(text);
  },
  expo: createExpo(packages, folder, sendError, (call) => send({ call })),
  // The JavaScript engine, Hermes, has only a part of these.
  Intl: { Collator, DateTimeFormat, NumberFormat, getCanonicalLocales },
  ...{ Atomics: undefined, SharedArrayBuffer: undefined, WebAssembly: undefined },
  setTimeout: setPatientTimeout,
  ...{ clearTimeout, setInterval, clearInterval, TextEncoder, btoa },
  requestAnimationFrame: (draw: (time: number) => void) =>
    setTimeout(() => draw(performance.now()), 16),
  cancelAnimationFrame: clearTimeout,
});

vm.runInContext(readFileSync(bundle, "utf8"), globals, { filename: "app.js" });
callable.AppRegistry?.().runApplication("main", { rootTag: 1, fabric: true });

import { existsSync } from "node:fs";
import path from "node:path";
// @ts-expect-error The package has no types for this file.
import { combineSchemasInFileList } from "@react-native/codegen/lib/cli/combine/combine-js-to-schema";
import { WebSocket } from "ws";
import { type AndroidPackage, createNativeModule, type Parameter } from "./nativeModule";

/** If a type may be null, `typeAnnotation` has the type itself. */
type Type = { type: string; typeAnnotation?: Type; params?: Value[] };
type Value = { name: string; optional: boolean; typeAnnotation: Type };
/** What React Native's code generator reads from the declaration of a module or view. */
type Declaration = { moduleName?: string; spec?: { methods: Value[] } };

function toParameter({ optional, typeAnnotation }: Value): Parameter {
  const { type } = typeAnnotation.typeAnnotation ?? typeAnnotation;
  return {
    type: type.replace("TypeAnnotation", ""),
    isOptional: optional || typeAnnotation.typeAnnotation !== undefined,
  };
}

const WINDOW = { width: 1280, height: 800, scale: 1, fontScale: 1 };

/** Replaces the functions of React Native's modules from which the app needs an answer. */
const createAnswers = (sendEvent: (name: string, details: object) => void) => ({
  DeviceInfo: { getConstants: () => ({ Dimensions: { window: WINDOW, screen: WINDOW } }) },
  NativeMicrotasksCxx: { queueMicrotask },
  NativePerformanceCxx: { now: () => performance.now() },
  WebSocketModule: {
    connect(url: string, _protocols: unknown, _options: unknown, id: number) {
      const socket = new WebSocket(url);
      socket.on("open", () => sendEvent("websocketOpen", { id }));
      socket.on("message", (data) =>
        sendEvent("websocketMessage", { id, type: "text", data: String(data) }),
      );
    },
  },
});

/**
 * Replaces the native modules of React Native and of the packages that extend it. See
 * `createNativeModule`.
 */
export function createReactNativeModules(
  packages: AndroidPackage[],
  sendEvent: (name: string, details: object) => void,
  report: (problem: string) => void,
) {
  const answers: Record<string, object> = createAnswers(sendEvent);
  const folders = packages.map(({ folder }) => path.join(folder, "src")).filter(existsSync);
  const declarations: Record<string, Declaration> = combineSchemasInFileList(
    folders,
    "android",
  ).modules;
  // Android lacks the modules that are made for iPhones only. The code of each other one names its
  // declaration, unless it is written in C++.
  const androidCode = packages.flatMap(({ files }) => files).join("\n");
  const modules = new Map<string, object>();
  for (const [name, { moduleName, spec }] of Object.entries(declarations)) {
    const isOnAndroid = moduleName?.endsWith("Cxx") || androidCode.includes(`${name}Spec`);
    if (!moduleName || !spec || !isOnAndroid) continue;
    const functions = spec.methods.map((method) => [
      method.name,
      method.typeAnnotation.params?.map(toParameter),
    ]);
    const members = { getConstants: () => ({}), ...answers[moduleName] };
    const module = createNativeModule(moduleName, Object.fromEntries(functions), members, report);
    modules.set(moduleName, module);
  }
  return (name: string) => {
    // Packages ask for some modules that Android lacks, but ours must be there.
    if (name.startsWith("Tamboru")) report(`The module ${name} doesn't exist on Android.`);
    return modules.get(name);
  };
}

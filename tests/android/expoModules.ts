import { getRandomValues } from "node:crypto";
import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import path from "node:path";
import { installExpoGlobalPolyfill } from "expo-modules-core/src/polyfill/dangerous-internal";
import {
  type AndroidPackage,
  createNativeModule,
  type NativeCall,
  type NativeFunctions,
  type Parameter,
} from "./nativeModule";
import { createSqlite } from "./sqlite";

installExpoGlobalPolyfill();
const { NativeModule, SharedObject } = globalThis.expo;

// These find what a module declares in its Kotlin code. What its classes declare is indented
// further.
const NAME = /^ {4}Name\("(\w+)"\)/m;
const VALUES = /^ {4}(?:Constant|Property)\("(\w+)"/gm;
const CLASSES = /^ {4}Class(?:<\w+>)?\("?(\w+)/gm;
// Also finds the parameters, or else the name of the Kotlin function that has them.
const FUNCTIONS =
  /^ {4}(?:Async)?Function(?:<.+>)?\("(\w+)"(?:, [\w@]*::(\w+))?\)(?: Coroutine)?(?: \{([^{}]*?)->)?/gm;
const PARAMETERS = /\w+: (\w+)(.*?)(?=,\s*\w+:|\s*$)/g;

function readFunctions(code: string, { files }: AndroidPackage): NativeFunctions {
  const functions = Array.from(code.matchAll(FUNCTIONS), ([, name, kotlinName, parameters]) => {
    const declaration = kotlinName && new RegExp(`fun ${kotlinName}\\(([^)]*)`);
    const found = declaration ? declaration.exec(files.join("\n"))?.[1] : parameters;
    return [name, readParameters(found ?? "")];
  });
  return Object.fromEntries(functions);
}

/** Reads parameters such as "host: String, port: Int?". */
function readParameters(code: string): Parameter[] {
  const parameters = Array.from(code.matchAll(PARAMETERS), ([, type = "", rest = ""]) => ({
    type,
    isOptional: rest.endsWith("?"),
  }));
  return parameters.filter(({ type }) => type !== "Promise");
}

/** Replaces the response that Android's HTTP library gives Expo's `fetch`. */
class NativeResponse extends SharedObject {
  answer = new Response();
  get _rawHeaders() {
    return [...this.answer.headers];
  }
  get status() {
    return this.answer.status;
  }
  text() {
    return this.answer.text();
  }
}

/** Replaces the request that Expo's `fetch` sends with Android's HTTP library. */
class NativeRequest {
  constructor(readonly response: NativeResponse) {}
  async start(url: string, init: RequestInit, body: Uint8Array<ArrayBuffer> | null) {
    const { method, headers, redirect } = init;
    this.response.answer = await fetch(url, { method, headers, redirect, body });
  }
  cancel() {}
}

/** Replaces a file or folder of the tablet. None exists. */
class FilePath {
  constructor(readonly uri: string) {}
  validatePath() {}
  info() {
    return {};
  }
}

/** Replaces the members of Expo's modules from which the app needs an answer. */
function createAnswers(folder: string, report: (problem: string) => void) {
  const fileOf = (key: string) => path.join(folder, `secret-${key}`);
  const answers: Record<string, object> = {
    ExpoAsset: { downloadAsync: async (uri: string) => uri },
    ExpoCrypto: { getRandomValues },
    ExpoFetchModule: { NativeRequest, NativeResponse },
    ExpoNetwork: { getNetworkStateAsync: async () => ({ isConnected: true }) },
    ExpoNotificationPermissionsModule: { getPermissionsAsync: async () => ({ granted: true }) },
    ExpoSQLite: createSqlite(folder, report),
    ExpoSecureStore: {
      getValueWithKeyAsync: async (key: string) =>
        existsSync(fileOf(key)) ? readFileSync(fileOf(key), "utf8") : null,
      setValueWithKeyAsync: async (text: string, key: string) => writeFileSync(fileOf(key), text),
      deleteValueWithKeyAsync: async (key: string) => rmSync(fileOf(key), { force: true }),
    },
    ExponentConstants: { manifest: null, name: null, appOwnership: null },
    FileSystem: {
      documentDirectory: "file:///files/",
      cacheDirectory: "file:///cache/",
      FileSystemDirectory: FilePath,
      FileSystemFile: FilePath,
    },
  };
  return answers;
}

/** Replaces the native side of Expo and of our own modules. See `createNativeModule`. */
export function createExpo(
  packages: AndroidPackage[],
  folder: string,
  report: (problem: string) => void,
  record: (call: NativeCall) => void,
) {
  const answers = createAnswers(folder, report);
  const modules: Record<string, object> = {};
  for (const androidPackage of packages) {
    for (const code of androidPackage.files) {
      const name = NAME.exec(code)?.[1];
      if (!name) continue;
      const members = Object.create(new NativeModule());
      members.__expo_module_name__ = name;
      for (const [, value = ""] of code.matchAll(VALUES)) members[value] = undefined;
      for (const [, type = ""] of code.matchAll(CLASSES))
        members[type] = class extends SharedObject {};
      Object.assign(members, answers[name]);
      const functions = readFunctions(code, androidPackage);
      modules[name] = createNativeModule(name, functions, members, report, record);
    }
  }
  return { ...globalThis.expo, modules };
}

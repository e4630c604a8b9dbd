import { existsSync, readdirSync, readFileSync } from "node:fs";
import path from "node:path";

/** `files`: the contents of all Kotlin and Java files. */
export type AndroidPackage = { folder: string; files: string[] };

/** Reads the Android code of the installed packages and of our own modules. */
export function readAndroidPackages(): AndroidPackage[] {
  const folders = ["node_modules", "modules"].flatMap((parent) =>
    readdirSync(parent).map((name) => path.join(parent, name)),
  );
  return folders.flatMap((folder) => {
    const codeFolder = ["android/src/main", "ReactAndroid/src/main"]
      .map((name) => path.join(folder, name))
      .find(existsSync);
    if (!codeFolder) return [];
    const files = readdirSync(codeFolder, { recursive: true, encoding: "utf8" })
      .filter((file) => /\.(kt|java)$/.test(file))
      .map((file) => readFileSync(path.join(codeFolder, file), "utf8"));
    return [{ folder, files }];
  });
}

/** `type`: its name in Kotlin or in React Native's declarations, such as "String". */
export type Parameter = { type: string; isOptional: boolean };

/** The parameters of a module's functions. */
export type NativeFunctions = Record<string, Parameter[]>;

/** A call of a native function, such as "ExpoSplashScreen.hide". */
export type NativeCall = { name: string; args: unknown[] };

/** The JavaScript types of the arguments that are checked. */
const JAVASCRIPT_TYPES: Record<string, string> = {
  Boolean: "boolean",
  String: "string",
  Double: "number",
  Float: "number",
  Int: "number",
  Int32: "number",
  Long: "number",
  Number: "number",
};

function isAccepted(value: unknown, { type, isOptional }: Parameter): boolean {
  if (value === undefined || value === null) return isOptional;
  return typeof value === (JAVASCRIPT_TYPES[type] ?? typeof value);
}

/**
 * Creates a module that has the same functions as on Android. `members` has those from which the app
 * needs an answer. The others do nothing, and `record` gets their calls. `report` gets the names of
 * missing functions, and the calls that Android would refuse.
 */
export function createNativeModule(
  module: string,
  functions: NativeFunctions,
  members: Record<string, unknown>,
  report: (problem: string) => void,
  record: (call: NativeCall) => void = () => {},
): object {
  for (const [key, parameters] of Object.entries(functions)) {
    const name = `${module}.${key}`;
    const answer = members[key] as ((...args: unknown[]) => unknown) | undefined;
    members[key] = (...args: unknown[]) => {
      const isRight = parameters.every((parameter, index) => isAccepted(args[index], parameter));
      if (!isRight || args.length > parameters.length) {
        const types = parameters.map(({ type, isOptional }) => (isOptional ? `${type}?` : type));
        report(`${name}(${types}) was called with (${args.map((arg) => typeof arg)}).`);
      }
      if (answer) return answer(...args);
      record({ name, args });
    };
  }
  return new Proxy(members, {
    get(_, key) {
      // Constants are left out, because packages also read those that only iPhones have.
      if (/^[a-z]/.test(String(key)) && !(key in members))
        report(`${module}.${String(key)} doesn't exist on Android.`);
      return Reflect.get(members, key);
    },
  });
}

/**
 * Writes Android's classes as Java sources without bodies, so that the Kotlin compiler can check
 * calls to them. The sources are made from TypeScript declarations of Android's SDK. Those
 * declarations have only one type for numbers, which is read as `int`, and one for texts. They also
 * don't say which methods a subclass must implement.
 */

import { mkdirSync, writeFileSync } from "node:fs";
import path from "node:path";

/**
 * The API level of Android 7, the oldest supported version. Newer methods are marked as deprecated,
 * which the compiler treats as an error.
 */
const OLDEST_API = 24;

const TYPE_REPLACEMENTS: [RegExp, string][] = [
  [/^(.*) \| null$/, "@org.jetbrains.annotations.Nullable $1"],
  [/ \/\*.*?\*\//g, ""],
  [/androidNative\.Array<number>/g, "byte[]"],
  [/androidNative\.Array<([\w.]+)>/g, "$1[]"],
  [/(?<=[<,])any(?=[,>])/g, "?"],
  [/(?<=[<,])number(?=[,>])/g, "Integer"],
  [/(?<=[<,])boolean(?=[,>])/g, "Boolean"],
  [/(?<![.\w])string\b/g, "String"],
  [/(?<![.\w])number\b/g, "int"],
  [/(?<![.\w])any\b/g, "Object"],
];

type AndroidClass = {
  path: string[];
  kind: string;
  typeParameters: string;
  parents: string[];
  since: number;
  members: Map<string, string>;
  inner: AndroidClass[];
};

export function writeAndroidStubs(declarations: string, folder: string): void {
  for (const outermost of readClasses(declarations)) {
    const packagePath = outermost.path.slice(0, -1);
    // The compiler has Java's own classes already. Only those that Android 7 lacks are written.
    if (packagePath[0]?.startsWith("java") && outermost.since <= OLDEST_API) continue;
    const file = path.join(folder, ...outermost.path);
    mkdirSync(path.dirname(file), { recursive: true });
    writeFileSync(`${file}.java`, `package ${packagePath.join(".")};\n${classSource(outermost)}`);
  }
}

/** Reads the declarations. Returns the outermost classes, with their inner classes in `inner`. */
function readClasses(declarations: string): AndroidClass[] {
  const outermost: AndroidClass[] = [];
  const classes = new Map<string, AndroidClass>();
  const blocks: string[] = [];
  let since = 0;
  for (const line of declarations.split("\n").map((text) => text.trim())) {
    if (/^[/*]/.test(line)) {
      since = Number(/@since (\d+)/.exec(line)?.[1] ?? since);
      continue;
    }
    const enclosingClass = classes.get(blocks.join("."));
    const name = /^(?:declare|export) .*?(?:module|class) (\w+).*\{$/.exec(line)?.[1];
    if (line.endsWith("{")) blocks.push(name ?? "");
    if (line.startsWith("}")) blocks.pop();

    if (name && line.includes("class ")) {
      const found = readClass(line, [...blocks], since);
      classes.set(blocks.join("."), found);
      (enclosingClass?.inner ?? outermost).push(found);
    } else if (enclosingClass && line.startsWith("public constructor(implementation:")) {
      // Only interfaces have a constructor that takes an object with their methods.
      enclosingClass.kind = "interface";
    } else if (enclosingClass) {
      addMember(enclosingClass, line, since || enclosingClass.since);
    }
    since = 0;
  }
  return outermost;
}

function readClass(line: string, path: string[], since: number): AndroidClass {
  const [, kind = "", typeParameters = "", ...parents] =
    /^export (.*?) \w+(<.*?>)? *(?:extends (.+?))?(?: implements (.+?))? \{$/.exec(line) ?? [];
  const classes = parents.map((parent) => (parent ?? "").replace(/<[^>]*>+/g, ""));
  return { path, kind, typeParameters, parents: classes, since, members: new Map(), inner: [] };
}

function addMember(owner: AndroidClass, line: string, since: number): void {
  const source = constantSource(line) ?? fieldSource(line) ?? methodSource(line, owner);
  if (!source) return;
  // Newer constants are safe on old devices: the compiler copies their values into our code.
  const isTooNew = since > OLDEST_API && !source.includes(" final ");
  const mark = `@kotlin.Deprecated(message = "Needs API ${since}: ask Build.VERSION.SDK_INT first") `;
  // Two methods can look the same here, because the declarations don't tell all types apart. One of
  // them is enough.
  const signature = source.replace(/@\S+ /g, "").replace(/^.* (?=\w+\()/, "");
  if (owner.members.has(signature)) return;
  owner.members.set(signature, isTooNew ? mark + source : source);
}

function constantSource(line: string): string | undefined {
  const [, name, text, number] = /^public static (\w+): (?:(".*")|(-?\d+));$/.exec(line) ?? [];
  if (text) return `public static final String ${name} = ${text};`;
  if (!number) return undefined;
  const isLong = Math.abs(Number(number)) >= 2 ** 31;
  return `public static final ${isLong ? "long" : "int"} ${name} = ${number}${isLong ? "L" : ""};`;
}

function fieldSource(line: string): string | undefined {
  const [, modifier = "", name, type = ""] = /^public (static )?(\w+): (.+);$/.exec(line) ?? [];
  return name && name !== "class" ? `public ${modifier}${javaType(type)} ${name};` : undefined;
}

function methodSource(line: string, owner: AndroidClass): string | undefined {
  const [, modifier = "", name, list = "", result = "void"] =
    /^public (static )?(\w+)\((.*?)\)(?:: (.+))?;$/.exec(line) ?? [];
  if (!name) return undefined;
  const types = list.split(/(?:^|, )\w+: /).slice(1);
  const parameters = types
    .map((type, index) => `${nullAnnotation(name, type)}${javaType(type)} p${index}`)
    .join(", ");
  const isInterface = owner.kind === "interface";
  if (name === "constructor") {
    return isInterface ? undefined : `public ${owner.path.at(-1)}(${parameters}) {}`;
  }
  return `public ${modifier}${isInterface ? "" : "native "}${javaType(result)} ${name}(${parameters});`;
}

/**
 * The annotation for a method's parameter. Our code may only pass null where the declarations allow
 * it. Parameters of our own `on…` methods, which Android calls, can always be null.
 */
function nullAnnotation(method: string, type: string): string {
  const isOurs = /^on[A-Z]/.test(method);
  return isOurs || type.endsWith("| null") ? "" : "@org.jetbrains.annotations.NotNull ";
}

function javaType(type: string): string {
  return TYPE_REPLACEMENTS.reduce((text, [from, to]) => text.replace(from, to), type);
}

function classSource({
  path,
  kind,
  typeParameters,
  parents,
  members,
  inner,
}: AndroidClass): string {
  const name = path.at(-1);
  const isInterface = kind === "interface";
  const heritage = isInterface
    ? clause("extends", parents)
    : clause("extends", parents.slice(0, 1)) + clause("implements", parents.slice(1));
  const canBeMade = isInterface || [...members.keys()].some((key) => key.startsWith(`${name}(`));
  const body = [
    ...members.values(),
    // Without a constructor, Java would add a public one.
    ...(canBeMade ? [] : [`private ${name}() {}`]),
    ...inner.map(classSource),
  ];
  return `public static ${kind} ${name}${typeParameters}${heritage} {\n${body.join("\n")}\n}`;
}

function clause(word: string, names: string[]): string {
  const classes = names.filter((name) => name && name !== "java.lang.Object");
  return classes.length > 0 ? ` ${word} ${classes.join(", ")}` : "";
}

/**
 * Android's classes as Java sources without bodies, made from TypeScript declarations of its SDK: all
 * that the Kotlin compiler needs to check a call. The declarations know one kind of number, taken for
 * `int`, and one kind of text. They don't tell which methods a subclass must have.
 */

import { mkdirSync, writeFileSync } from "node:fs";
import path from "node:path";

/** Android 7. What came later is marked as deprecated, which the compiler is told to refuse. */
const OLDEST_API = 24;

const TYPES: [RegExp, string][] = [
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
    const home = outermost.path.slice(0, -1);
    // The rest of Java comes with the compiler.
    if (home[0]?.startsWith("java") && outermost.since <= OLDEST_API) continue;
    const file = path.join(folder, ...outermost.path);
    mkdirSync(path.dirname(file), { recursive: true });
    writeFileSync(`${file}.java`, `package ${home.join(".")};\n${classSource(outermost)}`);
  }
}

/** The outermost classes, with the others inside them. */
function readClasses(declarations: string): AndroidClass[] {
  const outermost: AndroidClass[] = [];
  const known = new Map<string, AndroidClass>();
  const blocks: string[] = [];
  let since = 0;
  for (const line of declarations.split("\n").map((text) => text.trim())) {
    if (/^[/*]/.test(line)) {
      since = Number(/@since (\d+)/.exec(line)?.[1] ?? since);
      continue;
    }
    const around = known.get(blocks.join("."));
    const name = /^(?:declare|export) .*?(?:module|class) (\w+).*\{$/.exec(line)?.[1];
    if (line.endsWith("{")) blocks.push(name ?? "");
    if (line.startsWith("}")) blocks.pop();

    if (name && line.includes("class ")) {
      const found = readClass(line, [...blocks], since);
      known.set(blocks.join("."), found);
      (around?.inner ?? outermost).push(found);
    } else if (around && line.startsWith("public constructor(implementation:")) {
      // Only an interface can be made from an object with its methods.
      around.kind = "interface";
    } else if (around) {
      addMember(around, line, since || around.since);
    }
    since = 0;
  }
  return outermost;
}

function readClass(line: string, path: string[], since: number): AndroidClass {
  const [, kind = "", typeParameters = "", ...parents] =
    /^export (.*?) \w+(<.*?>)? *(?:extends (.+?))?(?: implements (.+?))? \{$/.exec(line) ?? [];
  const known = parents.map((parent) => (parent ?? "").replace(/<[^>]*>+/g, ""));
  return { path, kind, typeParameters, parents: known, since, members: new Map(), inner: [] };
}

function addMember(owner: AndroidClass, line: string, since: number): void {
  const source = constantSource(line) ?? fieldSource(line) ?? methodSource(line, owner);
  if (!source) return;
  // Constants are no risk: the compiler copies them into our code.
  const isTooNew = since > OLDEST_API && !source.includes(" final ");
  const mark = `@kotlin.Deprecated(message = "Needs API ${since}: ask Build.VERSION.SDK_INT first") `;
  // Where the declarations lose a difference, two methods look alike: one is enough.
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
  const [, place = "", name, type = ""] = /^public (static )?(\w+): (.+);$/.exec(line) ?? [];
  return name && name !== "class" ? `public ${place}${javaType(type)} ${name};` : undefined;
}

function methodSource(line: string, owner: AndroidClass): string | undefined {
  const [, place = "", name, list = "", result = "void"] =
    /^public (static )?(\w+)\((.*?)\)(?:: (.+))?;$/.exec(line) ?? [];
  if (!name) return undefined;
  const types = list.split(/(?:^|, )\w+: /).slice(1);
  const parameters = types
    .map((type, index) => `${nullness(name, type)}${javaType(type)} p${index}`)
    .join(", ");
  const isInterface = owner.kind === "interface";
  if (name === "constructor") {
    return isInterface ? undefined : `public ${owner.path.at(-1)}(${parameters}) {}`;
  }
  return `public ${place}${isInterface ? "" : "native "}${javaType(result)} ${name}(${parameters});`;
}

/** We hand over null only where it is welcome. What Android hands to our `on…` may always be null. */
function nullness(method: string, type: string): string {
  const isOurs = /^on[A-Z]/.test(method);
  return isOurs || type.endsWith("| null") ? "" : "@org.jetbrains.annotations.NotNull ";
}

function javaType(type: string): string {
  return TYPES.reduce((text, [from, to]) => text.replace(from, to), type);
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
    // Without any, Java would add one for everybody.
    ...(canBeMade ? [] : [`private ${name}() {}`]),
    ...inner.map(classSource),
  ];
  return `public static ${kind} ${name}${typeParameters}${heritage} {\n${body.join("\n")}\n}`;
}

function clause(word: string, names: string[]): string {
  const known = names.filter((name) => name && name !== "java.lang.Object");
  return known.length > 0 ? ` ${word} ${known.join(", ")}` : "";
}

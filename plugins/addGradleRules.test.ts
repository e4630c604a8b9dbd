import { execFileSync } from "node:child_process";
import { readFileSync } from "node:fs";
import path from "node:path";
import { getConfig } from "expo/config";
import type { ExportedConfig, ExportedConfigWithProps } from "expo/config-plugins";

const PROJECT = path.join(__dirname, "..");
const RELEASE_KEY = /\brelease \{[^{}]*\bsigningConfig[ =]+signingConfigs\.(\w+)/g;

function readTemplate(): string {
  const file = "package/android/app/build.gradle";
  const archive = path.join(PROJECT, "node_modules/expo/template.tgz");
  return execFileSync("tar", ["-xzOf", archive, file], { encoding: "utf8" });
}

async function generateBuild(): Promise<string> {
  const config: ExportedConfig = getConfig(PROJECT, { isModdedConfig: true }).exp;
  const modResults = { language: "groovy", contents: readTemplate() };
  const template = { ...config, modResults, modRequest: {} } as ExportedConfigWithProps;
  const generated = await config.mods?.android?.appBuildGradle?.(template);
  return (generated ?? template).modResults.contents;
}

test("a release isn't signed with the key from the project's template", async () => {
  const build = (await generateBuild()).replace(/^apply from: "(.+)"/gm, (_line, file) =>
    readFileSync(path.join(PROJECT, "android/app", file), "utf8"),
  );
  // If a setting appears several times, Gradle uses the last one.
  expect([...build.matchAll(RELEASE_KEY)].at(-1)?.[1]).toBe("release");
});

import { buildIfStale } from "../../scripts/appBuild";

/** Builds the web app if it is outdated. Playwright calls this before the tests. */
export default async function buildWebApp(): Promise<void> {
  const { ok, output } = await buildIfStale("web");
  if (!ok) throw new Error(`${output}\nThe web app could not be built.`);
}

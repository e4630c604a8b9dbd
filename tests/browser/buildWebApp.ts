import { buildIfStale } from "../../scripts/appBuild";

/** Runs before the tests, so that they never test an outdated app. */
export default async function buildWebApp(): Promise<void> {
  const { ok, output } = await buildIfStale("web");
  if (!ok) throw new Error(`${output}\nThe web app could not be built.`);
}

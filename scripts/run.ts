import { spawn } from "node:child_process";
import path from "node:path";

export type ProgramResult = { ok: boolean; output: string };

/**
 * Has the tools of the installed packages. npm adds this folder to the PATH, but an editor that runs
 * the browser tests doesn't.
 */
const TOOLS_FOLDER = path.resolve("node_modules", ".bin");

/**
 * Runs a program, such as a tool from `node_modules`, and returns what it prints. `settings`:
 * additional environment variables.
 */
export function runProgram(
  program: string,
  args: string[],
  settings: Record<string, string> = {},
  folder = ".",
): Promise<ProgramResult> {
  return new Promise((resolve) => {
    const child = spawn(program, args, {
      cwd: folder,
      env: {
        ...process.env,
        PATH: `${TOOLS_FOLDER}${path.delimiter}${process.env.PATH}`,
        ...settings,
      },
      stdio: ["ignore", "pipe", "pipe"],
      // On Windows, the packages' tools are command files, which only a shell can run.
      shell: process.platform === "win32",
    });
    let output = "";
    for (const stream of [child.stdout, child.stderr]) {
      stream.setEncoding("utf8").on("data", (text) => {
        output += text;
      });
    }
    child.on("error", (error) => resolve({ ok: false, output: error.message }));
    child.on("close", (code) => resolve({ ok: code === 0, output }));
  });
}

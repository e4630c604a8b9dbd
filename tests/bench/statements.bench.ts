import { writeFileSync } from "node:fs";
import { all } from "../../src/lib/db/database";
import { openDatabase } from "../../src/platform/database";

const STATEMENTS = 10_000;
const ROUNDS = 7;
// The shortest there is, so that what the module adds weighs most.
const sql = "SELECT ? AS n, ? AS text";

async function time(ask: (n: number) => Promise<unknown>): Promise<number> {
  const begun = performance.now();
  for (let n = 0; n < STATEMENTS; n += 1) await ask(n);
  return performance.now() - begun;
}

test("single statements through the database module and on the engine itself", async () => {
  const engine = await openDatabase("engine.db");
  await all(sql, [0, "text"]);
  const ratios: number[] = [];
  // In turns, so that a busy moment of the machine doesn't count for one side alone.
  for (let round = 0; round < ROUNDS; round += 1) {
    const onEngine = await time((n) => engine.all(sql, [n, "text"]));
    ratios.push((await time((n) => all(sql, [n, "text"]))) / onEngine);
  }
  const median = ratios.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)];
  writeFileSync(process.env.BENCH_RESULT ?? "", String(median));
}, 120_000);

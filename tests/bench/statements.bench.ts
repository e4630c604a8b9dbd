import { all } from "../../src/base/db/database";
import { openDatabase } from "../../src/platform/database";
import { reportTimeRatio } from "./measure";

// The shortest possible statement, so that the time that the app's own code adds counts most.
const sql = "SELECT ? AS n, ? AS text";

async function repeat(runStatement: (n: number) => Promise<unknown>): Promise<void> {
  for (let n = 0; n < 10_000; n += 1) await runStatement(n);
}

test("measures how much time the app's database module adds to a statement", async () => {
  const engine = await openDatabase("engine.db");
  await all(sql, [0, "text"]);
  await reportTimeRatio(
    "10,000 statements, against the engine itself",
    1.1,
    () => repeat((n) => all(sql, [n, "text"])),
    () => repeat((n) => engine.all(sql, [n, "text"])),
  );
}, 120_000);

import { appendFileSync } from "node:fs";

export const ROUNDS = 7;

/**
 * How much longer `ours` takes than `theirs`, as the median of some rounds. In turns, so that a busy
 * moment of the machine doesn't count for one side alone. The command prints it beside the limit.
 */
export async function compare(
  what: string,
  limit: number,
  ours: (round: number) => Promise<unknown>,
  theirs: (round: number) => Promise<unknown>,
): Promise<void> {
  const ratios: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const base = await time(() => theirs(round));
    ratios.push((await time(() => ours(round))) / base);
  }
  const ratio = ratios.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)];
  const line = `${JSON.stringify({ what, limit, ratio })}\n`;
  if (process.env.BENCH_RESULT) appendFileSync(process.env.BENCH_RESULT, line);
  else console.log(line);
}

async function time(task: () => Promise<unknown>): Promise<number> {
  const begun = performance.now();
  await task();
  return performance.now() - begun;
}

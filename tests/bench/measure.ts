import { appendFileSync } from "node:fs";

export const ROUNDS = 7;

/**
 * Measures how many times longer `ours` takes than `theirs`: the median of several rounds. Both run
 * in turns, so that a busy moment of the machine affects both. Reports the result with its `limit`,
 * and doesn't fail if the limit is exceeded.
 */
export async function reportTimeRatio(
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

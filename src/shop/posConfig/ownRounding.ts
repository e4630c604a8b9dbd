import { getRoundingSetting, type RoundingSetting } from "../../base/db/merchantSettings";
import { fill } from "../../base/i18n/fill";

export type Rounding = RoundingSetting;

/** How the merchant has bills rounded; null while nothing is set. */
export async function loadOwnRounding(): Promise<Rounding | null> {
  const { mode, nearest, step } = await getRoundingSetting();
  return mode === "" && nearest === 0 && step === 100 ? null : { mode, nearest, step };
}

/** The text names two numbers alike: the first is the nearest value, the second the step. */
export const roundingLine = (text: string, { mode, nearest, step }: Rounding) =>
  fill(fill(text, { mode: mode || "default", n: nearest }), { n: step });

import { getRoundingSetting, type RoundingSetting } from "../../base/db/merchantSettings";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";

export type Rounding = RoundingSetting;

/**
 * Loads the merchant's rounding settings, to show them on a screen. Returns null if there are none,
 * or if they are the default ones.
 */
export async function loadMerchantRounding(): Promise<Rounding | null> {
  const { mode, nearest, step } = await getRoundingSetting();
  return mode === "" && nearest === 0 && step === 100 ? null : { mode, nearest, step };
}

/**
 * Fills the rounding settings into a text. The text contains `{n}` twice: first for the nearest
 * value, then for the step.
 */
export const describeRounding = (text: string, { mode, nearest, step }: Rounding) =>
  fillPlaceholders(fillPlaceholders(text, { mode: mode || "default", n: nearest }), { n: step });

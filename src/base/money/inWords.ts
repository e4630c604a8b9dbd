const WORDS = [
  "",
  "satu",
  "dua",
  "tiga",
  "empat",
  "lima",
  "enam",
  "tujuh",
  "delapan",
  "sembilan",
  "sepuluh",
  "sebelas",
];

/**
 * How numbers of at least `from` are written: the number of units, the unit's word, then the rest.
 * `alone`: the word already includes the number one, as "seratus" (one hundred) does.
 */
const UNITS = [
  { from: 1_000_000_000, unit: 1_000_000_000, word: "miliar" },
  { from: 1_000_000, unit: 1_000_000, word: "juta" },
  { from: 2_000, unit: 1_000, word: "ribu" },
  { from: 1_000, unit: 1_000, word: "seribu", alone: true },
  { from: 200, unit: 100, word: "ratus" },
  { from: 100, unit: 100, word: "seratus", alone: true },
  { from: 20, unit: 10, word: "puluh" },
];

/** Writes a whole number above 0 in Indonesian words. */
export function sebut(n: number): string {
  if (n < 12) return WORDS[n] ?? "";
  if (n < 20) return `${sebut(n - 10)} belas`;
  const { unit, word, alone } = UNITS.find(({ from }) => n >= from) ?? { unit: 1, word: "" };
  const count = alone ? "" : sebut(Math.floor(n / unit));
  return [count, word, sebut(n % unit)].filter(Boolean).join(" ");
}

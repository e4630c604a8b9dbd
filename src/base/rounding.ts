/** To the nearest whole number, halves upward (2.5 gives 3, -2.5 gives -2), and never minus zero. */
export function roundHalfUp(value: number): number {
  return Math.round(value) + 0;
}

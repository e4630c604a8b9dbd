/**
 * Rounds to the nearest whole number, and halves upward (2.5 gives 3, -2.5 gives -2). Never returns
 * -0.
 */
export function roundHalfUp(value: number): number {
  return Math.round(value) + 0;
}

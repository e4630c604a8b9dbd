/** A stand-in: every void has been told. */
export function isVoidUntold(_salesNum: string): boolean {
  return false;
}

export async function tellVoidAgain(
  _salesNum: string,
  _promptPin: () => Promise<string | null>,
): Promise<boolean> {
  return true;
}

/** What the member has after the payment, once the backend has told. */
export function useMemberLine(_salesNum: string): { memberLine: string; hasChanged: boolean } {
  return { memberLine: "", hasChanged: false };
}

/** A stand-in: nobody is told. */

export type VoidTold = {
  salesNum: string;
  reason: string;
  approver?: string;
  voidLines?: readonly { id: string; qty: number }[];
  isFull: boolean;
};

export async function tellOfVoid(
  _told: VoidTold,
  _promptPin?: () => Promise<string | null>,
): Promise<void> {}

export async function tellOfPayChange(_salesNum: string, _method: string): Promise<void> {}

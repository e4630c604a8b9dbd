/** What the backend must hear of a shift and its drawer. */

export type OpenedDrawer = { shiftId: string; openingCash: number; note: string };
export type CountedDrawer = { shiftId: string; countedCash: number; note: string };

/** Never rejects. Nobody at the counter waits for it. */
export async function tellOfOpening(_drawer: OpenedDrawer): Promise<void> {}

/** Never rejects. Nobody at the counter waits for it. */
export async function tellOfClosing(_drawer: CountedDrawer): Promise<void> {}

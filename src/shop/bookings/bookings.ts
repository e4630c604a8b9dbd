type QuickBooking = Record<"table" | "name" | "time", string> & { pax: string | null };
export async function addQuickBooking(_booking: QuickBooking): Promise<void> {}

export async function addQuickBooking(
  _booking: Record<"table" | "name" | "time" | "pax", string>,
) {}

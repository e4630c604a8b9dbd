/**
 * Builds the reservations with which the demo starts, for two branches in different time zones.
 * Dates are counted from the moment of the call, so the list has guests for today whenever it is
 * made. Each call returns new objects, so changing a status doesn't affect another list.
 */
export type DemoReservation = {
  id: number;
  branchId: string;
  status: "CONFIRMED" | "SEATED" | "CANCELLED";
  reservationDate: string;
  reservationTime: string;
  partySize: number;
  tableNumber: string;
  customer: { name: string; phone: string; email: string };
  notes: string;
};

export function createReservations(): DemoReservation[] {
  // `as const` keeps the status a literal type that fits `DemoReservation`. A reservation with
  // another status must set it after the spread, or this one wins.
  const kemang = { branchId: "B001", status: "CONFIRMED" } as const;
  const fremantle = { branchId: "B004", status: "CONFIRMED" } as const;
  return [
    {
      ...kemang,
      id: 301,
      reservationDate: dayFromNow(0, "Asia/Jakarta"),
      reservationTime: "19:00",
      partySize: 4,
      tableNumber: "A5",
      customer: guest("Rizky Ramadhan", "081200000301"),
      notes: "Ulang tahun, siapkan lilin",
    },
    {
      ...kemang,
      id: 302,
      reservationDate: dayFromNow(1, "Asia/Jakarta"),
      reservationTime: "12:30",
      partySize: 2,
      tableNumber: "",
      customer: guest("Dewi Anggraini", "081200000101"),
      notes: "",
    },
    {
      ...kemang,
      id: 304,
      // Its guests have arrived, so it can't be cancelled any more.
      status: "SEATED",
      reservationDate: dayFromNow(0, "Asia/Jakarta"),
      reservationTime: "11:30",
      partySize: 4,
      tableNumber: "C3",
      customer: guest("Putri Maharani", "081200000304"),
      notes: "",
    },
    {
      ...fremantle,
      id: 303,
      reservationDate: dayFromNow(0, "Australia/Perth"),
      reservationTime: "18:30",
      partySize: 6,
      tableNumber: "7",
      customer: guest("Sophie Turner", "0491570006"),
      notes: "One high chair",
    },
  ];
}

function dayFromNow(days: number, timeZone: string): string {
  const day = new Date(Date.now() + days * 86_400_000);
  // The en-CA locale writes dates as year-month-day. The zone decides the day: at 20:00 UTC on the
  // 23rd, it is already the 24th in Jakarta.
  return new Intl.DateTimeFormat("en-CA", { timeZone }).format(day);
}

function guest(name: string, phone: string) {
  // `replace` with a string changes only the first space, so names should have two words.
  return { name, phone, email: `${name.toLowerCase().replace(" ", ".")}@example.com` };
}

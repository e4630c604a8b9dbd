/**
 * Supplies sample reservations and customers as plain records. Each call of a create function
 * builds new objects, so changes to one result don't reach the next. Reservation dates are worked
 * out from the current time in the time zone given for each, and names, phones and emails come
 * from one helper in both lists.
 */
export type DemoReservation = {
  id: number;
  branchId: string;
  status: "CONFIRMED" | "SEATED" | "CANCELLED";
  /**
   * Year, month and day, as in the branch's own calendar.
   */
  reservationDate: string;
  reservationTime: string;
  partySize: number;
  /**
   * Empty as long as no table is assigned.
   */
  tableNumber: string;
  customer: { name: string; phone: string; email: string };
  notes: string;
};

export type DemoCustomer = {
  id: number;
  name: string;
  email: string;
  phone: string;
  orderCount: number;
  /**
   * The record names no currency, so totals of two customers may not be comparable.
   */
  totalSpent: number;
  pointsBalance: number;
  /** Paid in beforehand. */
  depositBalance: number;
  vouchersValid: number;
  loyaltyMember: boolean;
};

export function createReservations(): DemoReservation[] {
  // `as const` keeps the status a literal. As a plain string it wouldn't fit the reservation's
  // type.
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

/**
 * The "en-CA" locale writes dates as YYYY-MM-DD. The time zone decides which day it is: at 20:00
 * UTC it is already 03:00 of the next day in Jakarta.
 */
function dayFromNow(days: number, timeZone: string): string {
  const day = new Date(Date.now() + days * 86_400_000);
  return new Intl.DateTimeFormat("en-CA", { timeZone }).format(day);
}

/**
 * Replaces just the first space, so a name should have two words.
 */
function guest(name: string, phone: string) {
  return { name, phone, email: `${name.toLowerCase().replace(" ", ".")}@example.com` };
}

/**
 * The first customer has the same name, phone and email as the guest of reservation 302, so the
 * two can be matched.
 */
export function createCustomers(): DemoCustomer[] {
  return [
    {
      ...guest("Dewi Anggraini", "081200000101"),
      id: 101,
      orderCount: 34,
      totalSpent: 2415000,
      pointsBalance: 340,
      depositBalance: 150000,
      vouchersValid: 2,
      loyaltyMember: true,
    },
    {
      ...guest("Hendra Gunawan", "081200000102"),
      id: 102,
      orderCount: 3,
      totalSpent: 207000,
      pointsBalance: 0,
      depositBalance: 0,
      vouchersValid: 0,
      loyaltyMember: false,
    },
    {
      ...guest("Olivia Chen", "0491570156"),
      id: 103,
      orderCount: 12,
      totalSpent: 264,
      pointsBalance: 120,
      depositBalance: 50,
      vouchersValid: 1,
      loyaltyMember: true,
    },
  ];
}

import { setTerminal } from "../../session/binding";
import { ordersAt } from "../orders/tableOrders";
import { changeTimers } from "../tables/tableTimers";
import { findBookedOrders } from "./bookedOrders";
import type { BookingRecord } from "./bookingRecord";

const rizky: BookingRecord = {
  id: "r1",
  name: "Rizky",
  tamu: 2,
  table: "A5",
  phone: "-",
  note: "-",
  date: "Hari ini",
  day: "2026-12-22",
  time: "19:00",
  status: "Datang",
};
const bookingsNamed = (...names: string[]) =>
  names.map((name, index) => ({ ...rizky, id: `r${index + 2}`, name }));

beforeEach(() => {
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
});
afterEach(() => jest.useRealTimers());

const NAMELESS = ["A5", ""];
const MOVED = ["B2", "Rizky (2 guests)"];

type Case = {
  at?: string;
  /** For how many minutes guests have sat at the table. */
  seated?: number;
  booking?: Partial<BookingRecord>;
  bookings?: readonly BookingRecord[];
  isShared?: boolean;
  orders: string[][];
  opens: string[] | undefined;
};

test.each<[string, Case]>([
  ["the order at its table", { orders: [NAMELESS], opens: NAMELESS }],
  [
    "the order at its table if its guests gave no name",
    { booking: { name: "-" }, orders: [NAMELESS], opens: NAMELESS },
  ],
  [
    "its guests' order before another one at the table",
    { orders: [NAMELESS, ["A5", "Rizky"]], opens: ["A5", "Rizky"] },
  ],
  ["its guests' order at another table", { orders: [NAMELESS, MOVED], opens: MOVED }],
  [
    "its guests' order without a table",
    { isShared: true, orders: [["", MOVED[1] ?? ""]], opens: ["", MOVED[1] ?? ""] },
  ],
  [
    "no order of a guest with the same name at another table",
    { orders: [["B2", "Rizky"]], opens: undefined },
  ],
  [
    "no order at another table if two bookings have the same name",
    { bookings: bookingsNamed("Rizky"), orders: [MOVED], opens: undefined },
  ],
  [
    "no order of another booking",
    { bookings: bookingsNamed("Ana"), orders: [["A5", "Ana (1 guests)"]], opens: undefined },
  ],
  [
    "an order that was begun a little early",
    { at: "18:40", seated: 5, orders: [NAMELESS], opens: NAMELESS },
  ],
  [
    "an order that was begun some time ago",
    { at: "20:10", seated: 80, orders: [NAMELESS], opens: NAMELESS },
  ],
  [
    "no order of guests who got the table because the booked ones were late",
    { at: "19:45", seated: 5, orders: [NAMELESS], opens: undefined },
  ],
  ["no order of former guests", { at: "18:55", seated: 40, orders: [NAMELESS], opens: undefined }],
  [
    "no order if its time can't be read and its guests haven't arrived",
    { booking: { time: "after work", status: "Terjadwal" }, orders: [NAMELESS], opens: undefined },
  ],
  [
    "an order that its guests begin after they have paid",
    { booking: { leftTable: "A5" }, orders: [NAMELESS], opens: NAMELESS },
  ],
  ["no order of guests at lunch", { at: "12:00", orders: [NAMELESS], opens: undefined }],
  [
    "no order of today if it is for tomorrow",
    { booking: { day: "2026-12-23" }, orders: [NAMELESS], opens: undefined },
  ],
  [
    "an order that was begun just before midnight if it is for just after midnight",
    {
      at: "23:50",
      booking: { day: "2026-12-23", time: "00:10" },
      orders: [NAMELESS],
      opens: NAMELESS,
    },
  ],
  [
    "no order of other guests if all bookings have the same table",
    { isShared: true, orders: [NAMELESS], opens: undefined },
  ],
])("a booking opens %s", async (_what, { at = "19:05", seated = 0, isShared = false, ...rest }) => {
  jest.useFakeTimers({ now: Date.parse(`2026-12-22T${at}:00+07:00`), doNotFake: ["nextTick"] });
  await changeTimers(() => [{ id: "A5", elapsed: seated, limit: 90 }]);
  const orders = rest.orders.map(([table = "", guest = ""]) => ({ table, guest }));
  const booking = { ...rizky, ...rest.booking };
  const ordersAtTable = ordersAt(orders, "A5");
  const booked = { booking, bookings: [booking, ...(rest.bookings ?? [])] };
  const [found] = await findBookedOrders(booked, { orders, ordersAtTable, isShared });
  expect(found && [found.table, found.guest]).toEqual(rest.opens);
});

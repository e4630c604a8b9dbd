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
const others = (...names: string[]) =>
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
  ["what stands at their table", { orders: [NAMELESS], opens: NAMELESS }],
  ["it where they gave no name", { booking: { name: "-" }, orders: [NAMELESS], opens: NAMELESS }],
  ["theirs before another", { orders: [NAMELESS, ["A5", "Rizky"]], opens: ["A5", "Rizky"] }],
  ["theirs where they have moved", { orders: [NAMELESS, MOVED], opens: MOVED }],
  [
    "theirs though it has no table",
    { isShared: true, orders: [["", MOVED[1] ?? ""]], opens: ["", MOVED[1] ?? ""] },
  ],
  ["no namesake's elsewhere", { orders: [["B2", "Rizky"]], opens: undefined }],
  [
    "no other booking's elsewhere",
    { bookings: others("Rizky"), orders: [MOVED], opens: undefined },
  ],
  [
    "none that others have booked",
    { bookings: others("Ana"), orders: [["A5", "Ana (1 guests)"]], opens: undefined },
  ],
  [
    "what they have ordered a little early",
    { at: "18:40", seated: 5, orders: [NAMELESS], opens: NAMELESS },
  ],
  [
    "what they have ordered some time ago",
    { at: "20:10", seated: 80, orders: [NAMELESS], opens: NAMELESS },
  ],
  [
    "nothing of whoever was given the table once they were late",
    { at: "19:45", seated: 5, orders: [NAMELESS], opens: undefined },
  ],
  ["nothing of former guests", { at: "18:55", seated: 40, orders: [NAMELESS], opens: undefined }],
  [
    "nothing of whoever sits there now when its time can't be read",
    { booking: { time: "7 pm", status: "Terjadwal" }, orders: [NAMELESS], opens: undefined },
  ],
  [
    "what they order after they have paid",
    { booking: { leftTable: "A5" }, orders: [NAMELESS], opens: NAMELESS },
  ],
  ["nothing of the guests at lunch", { at: "12:00", orders: [NAMELESS], opens: undefined }],
  [
    "nothing of today for tomorrow",
    { booking: { day: "2026-12-23" }, orders: [NAMELESS], opens: undefined },
  ],
  [
    "theirs after midnight",
    {
      at: "23:50",
      booking: { day: "2026-12-23", time: "00:10" },
      orders: [NAMELESS],
      opens: NAMELESS,
    },
  ],
  [
    "nothing of others where all book one table",
    { isShared: true, orders: [NAMELESS], opens: undefined },
  ],
])("a booking opens %s", async (_what, { at = "19:05", seated = 0, isShared = false, ...rest }) => {
  jest.useFakeTimers({ now: Date.parse(`2026-12-22T${at}:00+07:00`), doNotFake: ["nextTick"] });
  await changeTimers(() => [{ id: "A5", elapsed: seated, limit: 90 }]);
  const orders = rest.orders.map(([table = "", guest = ""]) => ({ table, guest }));
  const booking = { ...rizky, ...rest.booking };
  const there = ordersAt(orders, "A5");
  const booked = { booking, bookings: [booking, ...(rest.bookings ?? [])] };
  const [found] = await findBookedOrders(booked, { orders, there, isShared });
  expect(found && [found.table, found.guest]).toEqual(rest.opens);
});

/*
 * Checks how a kitchen ticket is read from a pushed message, dated, priced and given to a station.
 * The clock tests pass the result of `findTicketTime` on to `elapsedOf`, while the station and
 * price tests share one small menu. The language is set first, because the expected waiting times
 * are English texts.
 */
import { setLang } from "../../base/i18n/language";
import { setTerminal } from "../../session/binding";
import { type KitchenMenu, NO_MENU, stationOf, ticketTotal } from "./kitchenMenu";
import { normalizePushTicket } from "./pushTicket";
import { elapsedOf, findTicketTime } from "./ticket";

beforeAll(() => {
  setLang("en");
  setTerminal({ terminalCode: "K01", branchId: "B001", branchName: "Kemang" });
});

test.each([
  ["09:41", "29 min", false],
  ["09:40", "30 min", true],
  ["9:10", "1 hr", true],
  ["2026-12-22 09:05", "1 hr 5 min", true],
  ["10:10", "0 min", false],
  // From a till whose clock is ahead.
  ["10:11", "0 min", false],
  ["23:50", "10 hr 20 min", true],
  ["", "", false],
])("a ticket of %s has waited for %j at 10:10 on the merchant's clocks", (time, text, isLate) => {
  // This is 10:10:30 at UTC+7. For "23:50", 610 - 1430 + 1440 gives 620 minutes, so 10 hr 20 min.
  // For "10:11" the result is 1439, which is above 1380 and therefore counts as now.
  const now = Date.parse("2026-12-22T03:10:30Z");
  const since = findTicketTime(time, now);
  expect(elapsedOf({ since, status: "Baru" }, now)).toEqual({ text, isLate });
  expect(elapsedOf({ since, status: "Selesai" }, now)).toEqual({ text, isLate: false });
});

test("a ticket that nobody has touched since yesterday has waited for 24 hours", () => {
  // Received at 06:31 local time, the ticket dates from 23:30 UTC. By `now`, 1445 minutes have
  // passed, and the 5 minutes beyond 24 hours aren't shown.
  const since = findTicketTime("06:30", Date.parse("2026-12-21T23:31:00Z"));
  const now = Date.parse("2026-12-22T23:35:00Z");
  expect(elapsedOf({ since, status: "Baru" }, now)).toEqual({ text: "24 hr", isLate: true });
});

const menu: KitchenMenu = {
  prices: new Map([["Kopi", 18_000]]),
  stationOfDish: new Map([
    ["kopi", "ST-KASIR"],
    ["teh", "st-1"],
    ["nasi", "ST-2"],
    ["roti", "st-3"],
  ]),
  stationNames: new Map([
    ["st-1", "Rooftop"],
    ["st-2", "Check Bar"],
  ]),
};

test.each([
  [["Kopi"], "", "Checker"],
  [["Kopi"], "A1", "Checker"],
  [["Teh", "nasi ", "Kopi"], "Online", "Dapur"],
  [["Teh", "Roti", "Lain"], "A1", "Dapur"],
  [["Teh"], "Online", "Checker"],
])("%j at table %j are made at %s", (names, table, station) => {
  const items = names.map((name) => ({ name, qty: 1 }));
  expect(stationOf({ items, mode: "", table }, menu)).toBe(station);
});

test("a dish that isn't on the menu is made at the station that the cashier has chosen", () => {
  const cake = { name: "Kue", qty: 1, station: "ST-2" };
  const ticket = { mode: "", table: "Online" };
  expect(stationOf({ ...ticket, items: [cake] }, menu)).toBe("Dapur");
  // The menu knows Kopi, so its station wins over the ST-2 of the item, which gave "Dapur" for the
  // cake.
  expect(stationOf({ ...ticket, items: [{ ...cake, name: "Kopi" }] }, menu)).toBe("Checker");
});

test("a dish's discount isn't part of the cook's note", () => {
  // The last note stays whole, because no number follows its "disc-". A note that is nothing but a
  // discount becomes undefined.
  const notes = ["hot; +Oat; disc-2000", "disc-500", "disc-o fever"];
  const items = notes.map((note) => ({ name: "Kopi", note }));
  const shown = normalizePushTicket({ no: 1, items })?.content.items;
  expect(shown?.map(({ note }) => note)).toEqual(["hot; +Oat", undefined, "disc-o fever"]);
});

test("a dish without a price has the price from the menu", () => {
  const items = [
    { name: "Kopi", qty: 2, price: 0 },
    { name: "Teh", qty: 3, price: 5000 },
    { name: "Roti", qty: 1 },
  ];
  // A price of 0 counts as missing: 2 × 18,000 from the menu plus 3 × 5,000 is 51,000. Roti has no
  // price anywhere and adds nothing.
  expect(ticketTotal({ items }, menu)).toBe(51_000);
  expect(ticketTotal({ items }, NO_MENU)).toBe(15_000);
});

test.each([
  [
    { ticketId: "501", salesNum: "S-1" },
    { id: "501", no: "S-1", salesNum: "S-1" },
  ],
  [
    { orderId: 7, ticketNo: "TO-7" },
    { id: "kt-7", no: "TO-7", salesNum: "7" },
  ],
  [{ no: 12 }, { id: expect.stringMatching(/^kt-push-.*-12$/), no: "12", salesNum: "" }],
  [{ salesNum: "", orderId: 7 }, null],
  [{ salesNum: "S-1", items: [{ qty: 2 }] }, null],
])("the message %j is read as the ticket %j", (payload, ticket) => {
  // `payload` is spread last, so its own items replace the default dish. That leaves the last row
  // with a nameless dish only, and no ticket.
  const pushed = normalizePushTicket({ items: [{ menuName: " Kopi ", qty: 0 }], ...payload });
  if (ticket) expect(pushed).toMatchObject({ ...ticket, status: "Baru" });
  else expect(pushed).toBeNull();
});

import { publishDisplayOrder, subscribeDisplay } from "./displayBus";
import type { DisplayEvent } from "./displayEvents";
import { type LocalSaleNotice, notifySaleSavedLocal, subscribeLocalSale } from "./localSales";

let shown: DisplayEvent[] = [];
let notices: LocalSaleNotice[] = [];
const subscriptions = [
  subscribeDisplay((event) => shown.push(event)),
  subscribeLocalSale((notice) => notices.push(notice)),
];

beforeEach(() => {
  shown = [];
  notices = [];
});
afterAll(() => {
  for (const unsubscribe of subscriptions) unsubscribe();
});

test("a saved sale is shown twice: as it was published, and as open", () => {
  publishDisplayOrder("T2", [{ name: "Nasi", qty: 3, price: 3333 }], 10000);
  notifySaleSavedLocal({
    salesNum: " T2 ",
    total: 10000.4,
    itemCount: 4,
    items: [
      { name: "Nasi", qty: 3, subtotal: 10000 },
      { name: " ", qty: 1, subtotal: 5 },
    ],
  });
  const order = { type: "order", ticket: "T2", items: [{ name: "Nasi", qty: 3, price: 3333 }] };
  expect(shown).toEqual([
    { ...order, total: 10000 },
    { ...order, total: 10000, status: "open" },
  ]);
  expect(notices).toEqual([
    {
      salesNum: "T2",
      clientId: "",
      total: 10000,
      itemCount: 4,
      items: [{ name: "Nasi", qty: 3, subtotal: 9999 }],
    },
  ]);
});

test("a sale without named lines is announced but not shown; one without a number neither", () => {
  notifySaleSavedLocal({ total: 5 });
  notifySaleSavedLocal({ salesNum: "T3", total: Number.NaN, itemCount: -1, items: [] });
  expect(shown).toEqual([]);
  expect(notices).toEqual([{ salesNum: "T3", clientId: "", total: 0, itemCount: 0, items: [] }]);
});

import { openShop } from "../../../tests/unit/shop";
import { query } from "../../base/db/database";
import { moveSaleItems } from "../moves/moveSaleItems";
import { storeBill } from "../orders/storeBill";
import { prepareSaleOfBill } from "../payment/saleOfBill";
import type { CartLine } from "../sales/cartLine";
import { saveSale } from "../sales/saleWriter";
import { persistVoid } from "../voids/voidSale";
import { advanceTicketStatus } from "./advanceTicket";
import { refreshKitchenTickets } from "./storedTickets";
import { type KitchenTicket, shownNo, type TicketStatus } from "./ticket";

beforeEach(openShop);

const rice: CartLine = { id: "m2", name: "Nasi", basePrice: 28_000, qty: 2 };
const tea: CartLine = { id: "m3", name: "Teh", basePrice: 12_000, qty: 1 };

/** Stores a sale with a payment of 1, so that all its dishes can be moved. */
const sell = (salesNum: string, tableId: string, items: CartLine[]) =>
  saveSale({
    salesNum,
    clientId: `c-${salesNum}`,
    tableId,
    items,
    method: "cash",
    grandTotal: 90_000,
    payments: [{ method: "cash", amount: 1 }],
  });

const loadTickets = async (before: readonly KitchenTicket[] = []) =>
  (await refreshKitchenTickets(before)).tickets;

async function cook(no: string, status: TicketStatus): Promise<void> {
  for (let step = 0; step < 2; step += 1) {
    const isNext = (each: KitchenTicket) => !["Selesai", status].includes(each.status);
    const ticket = (await loadTickets()).find((each) => each.no === no && isNext(each));
    if (ticket) await advanceTicketStatus(ticket, () => {});
  }
}

const describeTickets = async () =>
  (await loadTickets())
    .map(({ no, status, items }) =>
      [shownNo({ no }), status, ...items.map(({ name, qty }) => `${qty} ${name}`)].join(" "),
    )
    .sort();

async function move(from: string, name: string, qty: number, toSalesNum = ""): Promise<string> {
  const [line] = await query<{ id: string }>(
    "SELECT id FROM tr_salesmenu WHERE salesNum = ? AND menuName = ?",
    [from, name],
  );
  const moves = [{ id: line?.id ?? "", qty }];
  const moved = await moveSaleItems({ fromSalesNum: from, toTableNo: "B2", toSalesNum, moves });
  return moved.toSalesNum;
}

test.each<[TicketStatus, TicketStatus, string[]]>([
  ["Selesai", "Baru", ["S1 Selesai 1 Nasi 1 Teh", "S2 Baru 1 Teh", "S2 Selesai 1 Nasi"]],
  ["Baru", "Selesai", ["S1 Baru 1 Nasi 1 Teh", "S2 Baru 1 Nasi", "S2 Selesai 1 Teh"]],
  ["Diproses", "Diproses", ["S1 Diproses 1 Nasi 1 Teh", "S2 Diproses 1 Teh 1 Nasi"]],
])(
  "a dish that is %s keeps its status when it joins an order that is %s",
  async (from, to, expected) => {
    await sell("S1", "A1", [rice, tea]);
    await sell("S2", "B2", [tea]);
    await cook("S1", from);
    await cook("S2", to);
    const before = await loadTickets();
    await move("S1", "Nasi", 1, "S2");
    expect(await describeTickets()).toEqual(expected);
    expect((await refreshKitchenTickets(before)).voided).toEqual([]);
  },
);

test("a served dish stays served at its new table, even if other dishes are still cooked there", async () => {
  await sell("S1", "A1", [rice, tea]);
  await cook("S1", "Selesai");
  const to = await move("S1", "Nasi", 1);
  expect(await describeTickets()).toEqual(["0001 Selesai 1 Nasi", "S1 Selesai 1 Nasi 1 Teh"]);

  // The cashier adds a dish there before the next payment.
  await storeBill({ title: "", mode: "DINE IN", table: "B2", salesNum: to, items: [] });
  const items = [{ ...rice, qty: 1 }, tea];
  expect(await prepareSaleOfBill({ salesNum: to, items })).toMatchObject({ state: "open" });
  expect(await describeTickets()).toEqual([
    "0001 Baru 1 Teh",
    "0001 Selesai 1 Nasi",
    "S1 Selesai 1 Nasi 1 Teh",
  ]);
  await cook(to, "Diproses");
  // The next rice is on the same line of the bill.
  expect(await prepareSaleOfBill({ salesNum: to, items: [rice, tea] })).toMatchObject({
    state: "open",
  });
  expect((await describeTickets()).slice(0, 3)).toEqual([
    "0001 Baru 1 Nasi",
    "0001 Diproses 1 Teh",
    "0001 Selesai 1 Nasi",
  ]);
});

test("a ticket without dishes disappears, and the kitchen is told of voids, but not of moves", async () => {
  await sell("S1", "A1", [rice, tea]);
  await sell("S2", "B2", [tea]);
  await cook("S2", "Selesai");
  await move("S1", "Nasi", 2, "S2");
  const before = await loadTickets();
  await sell("S3", "A3", [rice]);
  await persistVoid("S2", [{ id: "m2", qty: 2 }], "");
  const { voided } = await refreshKitchenTickets(before);
  expect(voided).toEqual([{ no: "S2", dishes: [{ name: "Nasi", qty: 2 }], isServed: false }]);
  expect(await describeTickets()).toEqual(["S1 Baru 1 Teh", "S2 Selesai 1 Teh", "S3 Baru 2 Nasi"]);
});

test("dishes whose price changes are cooked exactly once", async () => {
  await sell("S1", "A1", [{ ...rice, qty: 3 }, tea]);
  await cook("S1", "Selesai");
  const to = await move("S1", "Nasi", 1);
  await move("S1", "Nasi", 1, to);
  await storeBill({ title: "", mode: "DINE IN", table: "B2", salesNum: to, items: [] });
  const changeDishes = async (items: CartLine[]) => {
    expect(await prepareSaleOfBill({ salesNum: to, items })).toMatchObject({ state: "open" });
    return (await describeTickets()).filter((ticket) => ticket.startsWith("0001"));
  };
  const cheap = { ...rice, basePrice: 20_000 };
  expect(await changeDishes([cheap])).toEqual(["0001 Selesai 2 Nasi"]);
  const spicy = { ...rice, note: "pedas" };
  expect(await changeDishes([cheap, spicy])).toEqual(["0001 Baru 2 Nasi", "0001 Selesai 2 Nasi"]);
  const dear = [cheap, spicy].map((line) => ({ ...line, basePrice: 30_000 }));
  expect(await changeDishes(dear)).toEqual(["0001 Baru 2 Nasi", "0001 Selesai 2 Nasi"]);
});

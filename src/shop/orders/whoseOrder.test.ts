import { openShop } from "../../../tests/unit/shop";
import {
  type Bill,
  changeMode,
  changeTable,
  createEmptyBill,
  setGuestName,
  withLines,
} from "./bill";
import { createOpenBillStore } from "./createOpenBillStore";
import { hasGuestName } from "./whoseOrder";

const tea = { id: "m2", name: "Teh", basePrice: 12_000, qty: 1 };
const coffee = { id: "m1", name: "Kopi", basePrice: 15_000, qty: 1 };
const voucher = { code: "HEMAT", amount: 5000 };
const emptyBill = createEmptyBill({ modes: ["TAKE AWAY"] });
const orderOfBudi: Bill = {
  ...emptyBill,
  lines: [tea],
  salesNum: "N1",
  voucher,
  guests: { ...emptyBill.guests, customer: "Budi" },
};
const orderAtA3: Bill = { ...orderOfBudi, mode: "DINE IN", table: "A3" };
const orderWithoutName: Bill = { ...orderOfBudi, guests: emptyBill.guests };

const name = (customer: string) => (bill: Bill) => setGuestName(bill, customer);
const mode = (chosen: string) => (bill: Bill) => changeMode(bill, chosen);
const table = (chosen: string) => (bill: Bill) => changeTable(bill, chosen);
const member = (bill: Bill) => ({ ...bill, guests: { ...bill.guests, memberId: "M7" } });

beforeEach(() => openShop());

/** What the cashier enters after removing the last dish and before adding the next. */
test.each<[string, Bill, ((bill: Bill) => Bill)[], isSame: boolean, customer: string]>([
  ["nothing", orderOfBudi, [], true, "Budi"],
  ["another name", orderOfBudi, [name(""), name("S"), name("Sari")], false, "Sari"],
  ["another mode", orderOfBudi, [mode("GOFOOD")], false, ""],
  ["a mode by mistake", orderOfBudi, [mode("GOFOOD"), mode("TAKE AWAY")], true, "Budi"],
  ["a member's card", orderOfBudi, [member], true, "Budi"],
  ["a name for guests without one", orderWithoutName, [name("Sari")], true, "Sari"],
  ["another name at the same table", orderAtA3, [name("Sari")], true, "Sari"],
  ["another table", orderAtA3, [table("B1")], false, ""],
  ["the mode for takeaway", orderAtA3, [mode("TAKE AWAY")], false, ""],
  [
    "the mode for takeaway by mistake",
    orderAtA3,
    [mode("TAKE AWAY"), mode("DINE IN")],
    true,
    "Budi",
  ],
])(
  "the next dish is added to the right guests' order after the cashier has entered %s",
  (_, order, entries, isSame, customer) => {
    const billStore = createOpenBillStore(createEmptyBill({ modes: [] }));
    billStore.load(order);
    const onLeft = jest.fn();
    billStore.subscribeLeft(onLeft);
    billStore.change((bill) => withLines(bill, []));
    for (const entry of entries) billStore.change(entry);
    expect(billStore.get().salesNum).toBe("N1");
    billStore.change((bill) => withLines(bill, [coffee]));
    expect(billStore.get()).toMatchObject({
      lines: [coffee],
      salesNum: isSame ? "N1" : "",
      voucher: isSame ? voucher : null,
      guests: { customer },
    });
    expect(onLeft.mock.calls).toEqual(isSame ? [] : [["N1"]]);
  },
);

test("guests are found by the whole name of their booking", () => {
  const names = ["Budi (4 orang)", "Budi"];
  const found = (line: string) => names.filter((name) => hasGuestName(line, name));
  expect(found("M7 · Budi (4 orang)")).toContain("Budi (4 orang)");
  expect(found("Budi (4 orang) (2 guests)")).toEqual(["Budi (4 orang)"]);
});

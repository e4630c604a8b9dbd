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
const none = createEmptyBill({ modes: ["TAKE AWAY"] });
const budis: Bill = {
  ...none,
  lines: [tea],
  salesNum: "N1",
  voucher,
  guests: { ...none.guests, customer: "Budi" },
};
const atA3: Bill = { ...budis, mode: "DINE IN", table: "A3" };
const unnamed: Bill = { ...budis, guests: none.guests };

const name = (customer: string) => (bill: Bill) => setGuestName(bill, customer);
const mode = (chosen: string) => (bill: Bill) => changeMode(bill, chosen);
const table = (chosen: string) => (bill: Bill) => changeTable(bill, chosen);
const member = (bill: Bill) => ({ ...bill, guests: { ...bill.guests, memberId: "M7" } });

beforeEach(() => openShop());

/** What the cashier enters after removing the last dish and before adding the next. */
test.each<[string, Bill, ((bill: Bill) => Bill)[], isSame: boolean, customer: string]>([
  ["nothing", budis, [], true, "Budi"],
  ["another name", budis, [name(""), name("S"), name("Sari")], false, "Sari"],
  ["another mode", budis, [mode("GOFOOD")], false, ""],
  ["a mode by mistake", budis, [mode("GOFOOD"), mode("TAKE AWAY")], true, "Budi"],
  ["a member's card", budis, [member], true, "Budi"],
  ["a name for guests without one", unnamed, [name("Sari")], true, "Sari"],
  ["another name at the same table", atA3, [name("Sari")], true, "Sari"],
  ["another table", atA3, [table("B1")], false, ""],
  ["the mode for takeaway", atA3, [mode("TAKE AWAY")], false, ""],
  ["the mode for takeaway by mistake", atA3, [mode("TAKE AWAY"), mode("DINE IN")], true, "Budi"],
])(
  "the next dish is added to the right guests' order after the cashier has entered %s",
  (_, order, said, isSame, customer) => {
    const open = createOpenBillStore(createEmptyBill({ modes: [] }));
    open.load(order);
    const left = jest.fn();
    open.subscribeLeft(left);
    open.change((bill) => withLines(bill, []));
    for (const say of said) open.change(say);
    expect(open.get().salesNum).toBe("N1");
    open.change((bill) => withLines(bill, [coffee]));
    expect(open.get()).toMatchObject({
      lines: [coffee],
      salesNum: isSame ? "N1" : "",
      voucher: isSame ? voucher : null,
      guests: { customer },
    });
    expect(left.mock.calls).toEqual(isSame ? [] : [["N1"]]);
  },
);

test("guests are found by the whole name of their booking", () => {
  const names = ["Budi (4 orang)", "Budi"];
  const found = (line: string) => names.filter((name) => hasGuestName(line, name));
  expect(found("M7 · Budi (4 orang)")).toContain("Budi (4 orang)");
  expect(found("Budi (4 orang) (2 guests)")).toEqual(["Budi (4 orang)"]);
});

import { fireEvent, render, screen } from "@testing-library/react-native";
import { initDb } from "../../base/db/database";
import { setTerminal } from "../../session/binding";
import { createEmptyBill } from "../../shop/orders/bill";
import { createOpenBillStore } from "../../shop/orders/createOpenBillStore";
import { DishCard } from "./DishCard";

const SOTO = { id: "m1", name: "Soto", price: 15_000, category: "", tags: [], soldOut: false };
const place = { measure: (report: (...box: number[]) => void) => report(0, 0, 100, 44, 0, 60) };

test("while a finger rests on the link of a dish, taps beside the card don't add the dish again", async () => {
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  await initDb();
  const open = createOpenBillStore(createEmptyBill({ modes: ["DINE IN"] }));
  const edit = jest.fn();
  render(<DishCard open={open} item={SOTO} sellsSoldOut={false} onEdit={edit} onRestore={edit} />);
  const tap = (name: string | RegExp, pageX: number, resting: string[] = []) => {
    const button = screen.getByRole("button", { name });
    const touch = (touches: string[]) => ({
      currentTarget: place,
      dispatchConfig: {},
      persist() {},
      nativeEvent: { touches, pageX, pageY: 80 },
    });
    fireEvent(button, "responderGrant", touch([...resting, "new"]));
    fireEvent(button, "responderRelease", touch(resting));
  };
  tap("Soto", 50);
  // The link has appeared under the finger, so this tap adds one more.
  tap(/^Note/, 50);
  tap(/^Note/, 300, ["resting"]);
  expect(open.get().lines).toMatchObject([{ qty: 2 }]);
  expect(edit).not.toHaveBeenCalled();
});

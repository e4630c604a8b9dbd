import { changeQtyByOne } from "../orders/lines";
import { takePieces } from "./cartPieces";

test("after a line was divided, neither part can get the whole former discount again", () => {
  // A discount of 50 was entered when the line had more pieces.
  const line = { id: "m1", name: "Kopi", basePrice: 20, qty: 2, discount: 40, agreedDiscount: 50 };
  const { left, taken } = takePieces([line], [{ ...line, qty: 1, discount: 20 }]);
  for (const part of [left, taken]) {
    expect(changeQtyByOne(part, "m1", 1)).toMatchObject([{ qty: 2, discount: 20 }]);
  }
});

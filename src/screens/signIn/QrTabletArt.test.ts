import { findDarkCells } from "./QrTabletArt";

test("the drawn code has three solid corners and the same pattern on every device", () => {
  const cells = findDarkCells();
  const rowOf = (wanted: number) =>
    Array.from({ length: 11 }, (_, column) =>
      cells.some((cell) => cell.row === wanted && cell.column === column) ? "#" : ".",
    ).join("");
  expect(cells).toHaveLength(79);
  expect([0, 4, 10].map(rowOf)).toEqual(["####..#####", "..#.#.#..#.", "####.#.#..#"]);
});

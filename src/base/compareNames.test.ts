import { compareNames } from "./compareNames";

test("names are sorted as people expect it", () => {
  const names = ["VIP 10", "b1", "A10", "", "É2", "VIP 9", "a2", "e1", "A2", "F", "007", "7a"];
  const read = ["", "007", "7a", "a2", "A2", "A10", "b1", "e1", "É2", "F", "VIP 9", "VIP 10"];
  expect(names.sort(compareNames)).toEqual(read);
});

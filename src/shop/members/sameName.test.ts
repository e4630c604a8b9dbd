import { canBeSameName } from "./sameName";

test.each([
  ["Sari Dewi", ["Sari", "sari d.", "S. Dewi", "Bu Sari", "Sari Dewi Lestari", "Dewi, SARI"]],
  ["Siti Aminah", ["Hj. Siti Aminah", "Hj Siti", "Aminah"]],
  ["Pak Budi", ["Bapak Budi", "Pak H. Budi", "Tn. Budi Santoso"]],
  ["Siti Mas'udah", ["Bu Siti", "Mba Siti Masudah"]],
  ["Nur'aini", ["Nur Aini", "Teh Nuraini"]],
  ["Muhammad Ridwan", ["Moh. Ridwan", "M Ridwan", "Ridwan"]],
])("%s is recognised by other forms of the name", (name, otherNames) => {
  expect(
    otherNames.filter((other) => !canBeSameName(name, other) || !canBeSameName(other, name)),
  ).toEqual([]);
});

test.each([
  ["Sari Gunawan", ["Hendra Gunawan", "Pak Gunawan", "Sarita", "H. Gunawan", "Sari Dewi", "", "-"]],
  ["Ibu Gunawan", ["Pak Gunawan", "Hendra Gunawan"]],
  ["Muhammad Ridwan", ["Muhammad Fajar", "Maria Ridwan", "Moh.", "M"]],
])("%s isn't mistaken for a relative", (name, otherNames) => {
  expect(
    otherNames.filter((other) => canBeSameName(name, other) || canBeSameName(other, name)),
  ).toEqual([]);
});

import type { ServerCustomer } from "../../backend/api/merchantReads";
import { matchCustomersToMembers } from "./matchCustomersToMembers";
import type { MemberEntry } from "./memberList";

const member = (id: string, noHp: string, nama = "Budi"): MemberEntry => ({
  id,
  nama,
  noHp,
  email: "",
  tipe: "Regular",
  saldo: 500_000,
  poin: 0,
});
const customer = (id: number, phone: string, name = "Budi") =>
  ({ id, name, phone, email: "", pointsBalance: 0 }) as ServerCustomer;

const idsOf = (members: MemberEntry[], customers: ServerCustomer[]) =>
  matchCustomersToMembers(members, customers, new Map()).map(({ member: { id } }) => id);

test("a hidden number that only shows the operator's prefix matches no customer, even with the same name", () => {
  expect(idsOf([member("M1", "0812-****-****")], [customer(7, "0812 5555 123")])).toEqual(["MC7"]);
});

test("a hidden number that fits two customers with the same name matches neither", () => {
  const customers = [customer(7, "0812 1111 789"), customer(8, "0812 2222 789")];
  expect(idsOf([member("M1", "0812-****-789")], customers)).toEqual(["MC7", "MC8"]);
});

test("a hidden number that fits two members with the same name matches neither", () => {
  const members = [member("M1", "0812-****-789"), member("M2", "0812-****-789")];
  expect(idsOf(members, [customer(7, "0812 1111 789")])).toEqual(["MC7"]);
});

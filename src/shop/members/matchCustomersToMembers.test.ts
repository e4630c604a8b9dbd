import type { ServerCustomer } from "../../backend/api/merchantReads";
import { mergeInOldOrder } from "../../base/mergeInOldOrder";
import { customerIdOf, matchCustomersToMembers, phoneKey } from "./matchCustomersToMembers";
import type { MemberEntry } from "./memberList";
import { createMemberSearch, mergeMemberLists } from "./mergeMemberLists";

const member = (id: string, nama: string, rest: Partial<MemberEntry> = {}): MemberEntry => ({
  id,
  nama,
  noHp: "0812-3456-789",
  email: "",
  tipe: "Regular",
  saldo: 5000,
  poin: 0,
  ...rest,
});
const customer = (id: number, name: string, rest: Partial<ServerCustomer> = {}) =>
  ({ id, name, phone: "+62 812 3456 789", email: "", pointsBalance: 7, ...rest }) as ServerCustomer;

const sari = customer(41, "Sari");
const budi = customer(43, "Budi");
const byEmail = { phone: "", email: "Sari@x.id" };

test.each([
  [
    "a phone number that a family shares",
    [member("MC41", "Sari")],
    [sari, budi],
    ["MC41 Sari", "MC43 Budi +"],
  ],
  [
    "a member who was registered on this till",
    [member("M104233", "Sari")],
    [sari, budi],
    ["M104233 Sari", "MC43 Budi +"],
  ],
  [
    "a member who was registered on this till, who comes last in the list of customers",
    [member("M104233", "Sari")],
    [budi, sari],
    ["MC43 Budi +", "M104233 Sari"],
  ],
  [
    "a member whose name is longer than the customer's",
    [member("M104233", "Dewi, SARI")],
    [sari],
    ["M104233 Sari"],
  ],
  [
    "two customers with the same first name",
    [member("M104233", "Sari Dewi")],
    [customer(43, "Sari Ayu"), customer(41, "Sari Dewi")],
    ["MC43 Sari Ayu +", "M104233 Sari Dewi"],
  ],
  [
    "a relative who comes first in the list",
    [member("M1", "Andi Wijaya"), member("M2", "Siti Wijaya")],
    [customer(41, "Siti Wijaya")],
    ["M2 Siti Wijaya"],
  ],
  [
    "a member's husband, who isn't a member",
    [member("M104233", "Sari Gunawan")],
    [customer(43, "Hendra Gunawan")],
    ["MC43 Hendra Gunawan +"],
  ],
  [
    "a title, and a relative with the same family name",
    [member("M1", "Pak Budi")],
    [customer(43, "Sari Santoso"), customer(44, "Budi Santoso")],
    ["MC43 Sari Santoso +", "M1 Budi Santoso"],
  ],
  ["the former owner of a phone number", [member("M104233", "Sarita")], [sari], ["MC41 Sari +"]],
  ["a customer who is sent twice", [], [sari, sari], ["MC41 Sari +"]],
  ["a customer without a name", [], [customer(44, " ")], []],
  [
    "an email address with other capital letters",
    [member("M1", "Sari D", { noHp: "", email: "sari@X.id" })],
    [customer(41, "Sari", byEmail)],
    ["M1 Sari"],
  ],
  [
    "a short number",
    [member("M1", "Ana", { noHp: "12345" })],
    [customer(9, "Ana B", { phone: "912345" }), customer(8, "Ana C", { phone: "123-45" })],
    ["MC9 Ana B +", "M1 Ana C"],
  ],
  [
    "a number with hidden digits",
    [member("M1", "Sari", { noHp: "0812-****-789" }), member("M2", "Sari", { noHp: "0812•••780" })],
    [budi, sari],
    ["MC43 Budi +", "M1 Sari"],
  ],
  [
    "hidden digits that don't fit the customer",
    [
      member("M1", "Sari D", { noHp: "0812xxxx789" }),
      member("M2", "Sari", { noHp: "0813xxxx789" }),
      member("M3", "Sari", { noHp: "*********89" }),
    ],
    [sari],
    ["MC41 Sari +"],
  ],
])("finds the members of customers: %s", (_, members, customers, expected) => {
  const found = matchCustomersToMembers(members, customers, new Map());
  expect(
    found.map(({ member: { id, nama }, isNew }) => `${id} ${nama}${isNew ? " +" : ""}`),
  ).toEqual(expected);
});

test.each([
  ["0812****789", "+62 812 3456 789"],
  ["+62 812 3456 789", "0812****789"],
])("of the numbers %p and %p, the one without hidden digits is shown", (noHp, phone) => {
  const found = matchCustomersToMembers(
    [member("M1", "Sari", { noHp })],
    [{ ...sari, phone }],
    new Map(),
  );
  expect(found).toMatchObject([{ member: { id: "M1", saldo: 5000, noHp: "+62 812 3456 789" } }]);
});

test("a customer keeps the member that was found earlier, with that member's deposit", () => {
  const storedMember = member("M104233", "Sari");
  expect(matchCustomersToMembers([storedMember], [budi], new Map([["M104233", 41]]))).toMatchObject(
    [{ isNew: true, member: { id: "MC43", saldo: 0 } }],
  );
  expect(matchCustomersToMembers([storedMember], [sari], new Map([["M104233", 41]]))).toMatchObject(
    [{ isNew: false, member: { id: "M104233", saldo: 5000, poin: 7 } }],
  );
});

test.each([
  ["MC42", 42],
  ["M104233", 41],
  ["17", 17],
  ["M001", null],
])("the customer id of member %s is %p", (id, expected) => {
  expect(customerIdOf(id, new Map([["M104233", 41]]))).toBe(expected);
});

test("phone numbers are equal if their last nine digits are", () => {
  expect(phoneKey("0812-3456-789")).toBe(phoneKey("+62 812 3456 789"));
  expect(["", "12-34 56", "1234567"].map(phoneKey)).toEqual(["", "123456", "1234567"]);
});

test("the members in the list keep their order when new data arrive", () => {
  const [ani, cici] = [member("1", "Ani"), member("3", "Cici")];
  const idOf = ({ id }: MemberEntry) => id;
  const before = [cici, ani];
  const now = [{ ...ani, saldo: 9 }, member("2", "Budi"), cici];
  expect(mergeInOldOrder(before, now, idOf).map(idOf)).toEqual(["3", "1", "2"]);
  expect(mergeInOldOrder([], now, idOf)).toBe(now);
  const found = new Map([["1", { ...ani, nama: "Anita", saldo: 0 }]]);
  expect(mergeMemberLists([ani], found)).toEqual([{ ...ani, nama: "Anita" }]);
});

test("a search finds members by name, id, phone number and email", () => {
  const ali = member("M7", "Ali Baba", { noHp: "0812-77", email: "ali@x.id" });
  const filter = createMemberSearch([ali, member("MC9", "Cici")]);
  expect(["ALI", "m7", "12-7", "@X", " "].map((text) => filter(text).length)).toEqual([
    1, 1, 1, 1, 2,
  ]);
  expect(filter("ali ")).toEqual([ali]);
  expect(filter("baba ")).toEqual([]);
});

test.each([
  ["081200000101", ["0812-0000-0101", "+62 812 0000 0101", "0812****101"]],
  ["+62 812 0000 0101", ["0812-0000-0101", "+62 812 0000 0101", "0812****101"]],
  ["08120000", ["0812-0000-0101", "+62 812 0000 0101", "0812-0000-0102"]],
  ["0000 0101", ["0812-0000-0101", "+62 812 0000 0101", "0852-0000-0101"]],
  ["-", ["0812-0000-0101", "0812-0000-0102", "0852-0000-0101"]],
])("typed as %s, a number is found in whatever way it is written", (search, expected) => {
  const numbers = [
    "0812-0000-0101",
    "+62 812 0000 0101",
    "0812****101",
    "0812-0000-0102",
    "0852-0000-0101",
    "",
  ];
  const filter = createMemberSearch(numbers.map((noHp) => member("MC00000101", "Dewi", { noHp })));
  expect(filter(search).map(({ noHp }) => noHp)).toEqual(expected);
});

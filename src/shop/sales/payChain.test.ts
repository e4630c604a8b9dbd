import { initDb, run } from "../../base/db/database";
import { unitStore } from "../../platform/keyValue.unit";
import {
  buildPayChainId,
  deletePayChainId,
  getOrCreatePayChainId,
  isPayChainIdFor,
} from "./payChain";

const readStoredId = (salesNum: string) => unitStore.values.get(`tamboru.paychain.${salesNum}`);

test("all steps of a payment use one id, and the sale's own id once it is saved", async () => {
  const [first, second] = await Promise.all([
    getOrCreatePayChainId("S1"),
    getOrCreatePayChainId(" S1 "),
  ]);
  expect(first).toMatch(/^payment-S1-[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/);
  expect([second, await getOrCreatePayChainId("S1"), readStoredId("S1")]).toEqual([
    first,
    first,
    first,
  ]);

  await initDb();
  await run("INSERT INTO tr_saleshead (salesNum, client_id) VALUES ('S1', 'c9')");
  expect([await getOrCreatePayChainId("S1"), readStoredId("S1")]).toEqual(["c9", "c9"]);
  expect([await getOrCreatePayChainId("S1", " c1 "), readStoredId("S1")]).toEqual(["c1", "c1"]);
});

test("a stored id is deleted when its bill is paid, or after 30 days", async () => {
  const clock = jest.spyOn(Date, "now").mockReturnValue(Date.parse("2026-11-01T00:00:00Z"));
  await getOrCreatePayChainId("OLD");
  clock.mockRestore();
  for (const number of ["PAID", "OPEN"]) await getOrCreatePayChainId(number);
  await deletePayChainId("PAID");
  expect(["OLD", "PAID", "OPEN"].map((number) => readStoredId(number) !== undefined)).toEqual([
    false,
    false,
    true,
  ]);
});

test("no id is stored for a bill without a number", async () => {
  const before = unitStore.values.size;
  expect(await getOrCreatePayChainId(" ", " c1 ")).toBe("c1");
  expect(await getOrCreatePayChainId("")).toMatch(/^[0-9a-f]{8}-/);
  expect(unitStore.values.size).toBe(before);
});

test("a pay-chain id belongs to one sales number only", () => {
  const id = buildPayChainId("S1");
  const results = [
    isPayChainIdFor(id, "S1"),
    isPayChainIdFor(id, "S10"),
    isPayChainIdFor("payment-S1-", "S1"),
    isPayChainIdFor("payment--x", ""),
  ];
  expect(results).toEqual([true, false, false, false]);
});

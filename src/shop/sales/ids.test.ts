import {
  buildSaleQrPayload,
  newRowId,
  newSaleClientId,
  queueNoOf,
  tillCodeIfAmbiguous,
} from "./ids";

test.each([
  ["TRX-B001-T01-20261222-0041-3FA2", "0041"],
  ["TRX-B001-T01-20261222-10000-1234", "10000"],
  ["TRX-20261016-014", "014"],
  ["TRX-20261016-014-A ", "014"],
  ["SEED-001", "001"],
  ["TRX-20261016-014-C", null],
  ["A-1", null],
  ["INV-20261222-0041-3FA2", null],
  ["", null],
])("the queue number of the sale %p is %p", (salesNum, count) => {
  expect(queueNoOf(salesNum)).toBe(count);
});

test("orders of two tills with the same queue number are told apart by the till's code", () => {
  const [first, second, other] = [
    "KSR1-20261222-0024",
    "KSR2-20261222-0024",
    "KSR2-20261222-0025",
  ].map((end) => `TRX-B001-${end}-3FA2`) as [string, string, string];
  const listed = [first, second, second, other, "A1", "TO-0025", "TRX-0025"];
  expect(listed.map((no) => tillCodeIfAmbiguous(no, listed))).toEqual([
    "KSR1",
    "KSR2",
    "KSR2",
    "KSR2",
    "",
    "",
    "",
  ]);
  const ofYesterday = second.replace("20261222", "20261221");
  expect(tillCodeIfAmbiguous(second, [second, second, other, ofYesterday])).toBe("");
});

test("the QR code of a receipt has the sale's id, number and total", () => {
  expect(buildSaleQrPayload(" c1 ", "S1", 1499.5)).toBe(
    '{"client_id":"c1","salesNum":"S1","total":1500}',
  );
  expect(buildSaleQrPayload("c1", "S1", -5)).toContain('"total":0');
  expect(buildSaleQrPayload(undefined, "S1")).toBe('{"client_id":"","salesNum":"S1"}');
});

test("the error for an id that can't be created says which id it is", () => {
  const source = jest.spyOn(crypto, "getRandomValues").mockImplementation(() => {
    throw new Error("habis");
  });
  expect(newRowId).toThrow("id transaksi tak bisa diterbitkan (habis)");
  source.mockImplementation(() => {
    throw "";
  });
  expect(newSaleClientId).toThrow("client_id tak bisa diterbitkan (CSPRNG gagal)");
  source.mockRestore();
});

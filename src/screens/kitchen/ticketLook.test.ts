import { describeVoid } from "./ticketLook";

test("a void shows its till's name if another till has a ticket with the same number", () => {
  const numberOf = (till: string) => `TRX-B001-${till}-20261224-0001-8838`;
  const voided = { no: numberOf("BAR1"), dishes: [{ name: "Kopi", qty: 2 }], isServed: false };
  expect(describeVoid(voided, [voided.no])).toBe("0001 - 2x Kopi");
  expect(describeVoid(voided, [numberOf("KSR1")])).toBe("0001 BAR1 - 2x Kopi");
});

import { parseJson, readRecord, readText } from "../base/reading";
import { createStoredValue } from "../base/storedValue";

/**
 * Servers whose address has changed while this device was a terminal of theirs, by their former addresses.
 * What is kept for one of those belongs to the server at the latest address.
 */
const moves = createStoredValue<Readonly<Record<string, string>>>({
  key: "tamboru.server.moves",
  initial: {},
  parse: (text) =>
    Object.fromEntries(
      Object.entries(readRecord(parseJson(text))).map(([from, to]) => [from, readText(to)]),
    ),
  format: (value) => JSON.stringify(value),
});

export const loadServerMoves = moves.load;

export function noteServerMove(from: string, to: string): void {
  void moves.update((known) => {
    const latest = Object.entries({ ...known, [from]: from }).map(([former, address]) => [
      former,
      address === from ? to : address,
    ]);
    return Object.fromEntries(latest.filter(([former]) => former !== to));
  });
}

/** Every address by which the server with the given one has been known here. */
export function addressesOf(address: string): string[] {
  const former = Object.entries(moves.get()).filter(([, latest]) => latest === address);
  return [address, ...former.map(([from]) => from)];
}

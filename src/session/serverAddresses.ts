import { parseJson, readRecord, readText } from "../base/reading";
import { createStoredValue } from "../base/storedValue";

/**
 * The latest address of each server whose address has changed, by its former addresses. The device
 * was bound to a terminal of that server when it changed. Data that are queued for a former address
 * are sent to the latest one.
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

export function saveServerMove(from: string, to: string): void {
  void moves.update((known) => {
    const latest = Object.entries({ ...known, [from]: from }).map(([former, address]) => [
      former,
      address === from ? to : address,
    ]);
    return Object.fromEntries(latest.filter(([former]) => former !== to));
  });
}

/** Returns all addresses that the server with this latest address has had, that one included. */
export function knownUrlsOfServer(address: string): string[] {
  const former = Object.entries(moves.get()).filter(([, latest]) => latest === address);
  return [address, ...former.map(([from]) => from)];
}

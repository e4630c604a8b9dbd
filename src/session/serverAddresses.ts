import { parseJson, readRecord, readText } from "../base/reading";
import { createStoredValue } from "../base/storedValue";

/**
 * For each former address of a server, the server's latest address. The device notices such a
 * change only while it has a terminal at that server. Data that are queued for a former address are
 * sent to the latest one.
 */
const addressChanges = createStoredValue<Readonly<Record<string, string>>>({
  key: "tamboru.server.moves",
  initial: {},
  parse: (text) =>
    Object.fromEntries(
      Object.entries(readRecord(parseJson(text))).map(([from, to]) => [from, readText(to)]),
    ),
  format: (value) => JSON.stringify(value),
});

export const loadServerAddressChanges = addressChanges.load;

export function saveServerAddressChange(from: string, to: string): void {
  void addressChanges.update((savedChanges) => {
    const latest = Object.entries({ ...savedChanges, [from]: from }).map(([former, address]) => [
      former,
      address === from ? to : address,
    ]);
    return Object.fromEntries(latest.filter(([former]) => former !== to));
  });
}

/**
 * Returns all addresses of a server: its latest one, which the caller gives, and its former ones.
 */
export function listAddressesOfServer(address: string): string[] {
  const former = Object.entries(addressChanges.get()).filter(([, latest]) => latest === address);
  return [address, ...former.map(([from]) => from)];
}

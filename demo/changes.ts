/**
 * Returns a function that estimates when each row of a list last changed. It compares the rows with
 * those of its previous call for the same list. So tests and routes can change the merchant's
 * records without reporting it.
 */
export function createChangeTracker() {
  const previousCalls = new Map<string, { at: number; since: Map<string, number> }>();
  // Rows that exist at the first call count as changed an hour before the start. Devices ask for
  // changes since shortly before their last pull, so with the present time they would get these
  // rows twice.
  const startedAt = Date.now() - 3_600_000;

  return (list: string, rows: readonly object[]): number[] => {
    const previousCall = previousCalls.get(list) ?? {
      at: startedAt,
      since: new Map<string, number>(),
    };
    const texts = rows.map((row) => JSON.stringify(row));
    // A row that is new or different counts as changed at the time of the previous call. So a
    // device that pulled then gets the row now, and usually doesn't get it again with its next
    // pull.
    const since = texts.map((text) => previousCall.since.get(text) ?? previousCall.at);
    previousCalls.set(list, {
      at: Date.now(),
      since: new Map(texts.map((text, index) => [text, since[index] ?? previousCall.at])),
    });
    return since;
  };
}

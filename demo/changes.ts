/**
 * Tells since when each row of a list has been as it is. Nobody has to note a change: tests and
 * routes alter the merchant's records as they like.
 */
export function createChangeLog() {
  const looks = new Map<string, { at: number; since: Map<string, number> }>();
  // Devices ask for what has changed since a little before their last question.
  const startedAt = Date.now() - 3_600_000;

  return (list: string, rows: readonly object[]): number[] => {
    const last = looks.get(list) ?? { at: startedAt, since: new Map<string, number>() };
    const texts = rows.map((row) => JSON.stringify(row));
    // What is new has changed since the last look. Whoever looked then hasn't seen it yet, and
    // whoever looks now won't get it again.
    const since = texts.map((text) => last.since.get(text) ?? last.at);
    looks.set(list, {
      at: Date.now(),
      since: new Map(texts.map((text, index) => [text, since[index] ?? last.at])),
    });
    return since;
  };
}

/**
 * SQL that selects all columns of `Row`, so that the compiler notices a missing one. The SQL must
 * begin with `SELECT *`, or name each column before a `FROM`. Other SQL can be run with `all`. A
 * missing column isn't noticed if its name stands there for another reason, for example as part of
 * a longer name, or in a condition before a subquery. If `Row` has no fixed columns, any SQL fits.
 *
 * The compiler's message lists all columns of `Row`. If it is cut off, `tsc --noErrorTruncation`
 * shows the rest.
 */
export type SqlFor<Row> = string extends keyof Row
  ? string
  : `SELECT *${string}` | MatchingAll<`${string}${keyof Row & string}${string}FROM${string}`>;

/** The texts that match all patterns of a union, not only one of them. */
type MatchingAll<Pattern extends string> = (
  Pattern extends string
    ? (text: Pattern) => void
    : never
) extends (text: infer All extends string) => void
  ? All
  : never;

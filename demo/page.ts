import { readCount } from "../src/base/reading";

const PAGE_ROWS = 200;

/** A list as the older routes give it: page by page, and none longer than the merchant likes. */
export function pageOf<Row>(rows: readonly Row[], asked: unknown) {
  const page = readCount(asked) || 1;
  return {
    totalRecords: rows.length,
    pageCount: Math.ceil(rows.length / PAGE_ROWS),
    page,
    items: rows.slice((page - 1) * PAGE_ROWS, page * PAGE_ROWS),
  };
}

/** For rows of which nobody knows since when they are as they are. */
export function withSyncDate<Row extends object>(row: Row) {
  return { ...row, lastSyncDate: new Date().toISOString().slice(0, 19).replace("T", " ") };
}

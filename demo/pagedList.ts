import { readCount } from "../src/base/reading";

const PAGE_ROWS = 200;

/**
 * Returns one page of a list, in the format of the backend's older routes. A page has at most 200
 * rows, even if the device asks for more. `pageNumber`: the page's number.
 */
export function pageOf<Row>(rows: readonly Row[], pageNumber: unknown) {
  const page = readCount(pageNumber) || 1;
  return {
    totalRecords: rows.length,
    pageCount: Math.ceil(rows.length / PAGE_ROWS),
    page,
    items: rows.slice((page - 1) * PAGE_ROWS, page * PAGE_ROWS),
  };
}

/** Adds the present time as `lastSyncDate`, for rows whose last change isn't recorded. */
export function withSyncDate<Row extends object>(row: Row) {
  return { ...row, lastSyncDate: new Date().toISOString().slice(0, 19).replace("T", " ") };
}

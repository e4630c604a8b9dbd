/** A list as the older routes give it, all on the first page. */
export function pageOf(items: object[]) {
  const lastSyncDate = new Date().toISOString().slice(0, 19).replace("T", " ");
  return {
    totalRecords: items.length,
    pageCount: 1,
    page: 1,
    items: items.map((item) => ({ ...item, lastSyncDate })),
  };
}

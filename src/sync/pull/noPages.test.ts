import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { initDb, query, run } from "../../base/db/database";
import { pullMaster } from "./pullMaster";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  await initDb();
  for (const table of ["tr_sync", "ms_member", "ms_menu", "tr_saleshead", "ms_station"])
    await run(`DELETE FROM ${table}`);
});
afterEach(async () => {
  jest.restoreAllMocks();
  await backend.close();
});

const createMembers = (count: number) => Array.from({ length: count }, (_, n) => ({ memberId: n }));

/**
 * Answers like a backend that counts pages, but ignores `page` and returns rows by `limit` alone.
 */
function answerWith(toItems: (limit: number, page: number) => object[], totalRecords: number) {
  const realFetch = global.fetch;
  jest.spyOn(global, "fetch").mockImplementation(async (input, init) => {
    const url = new URL(String(input));
    if (!url.pathname.endsWith("main/get-member")) return realFetch(input, init);
    const limit = Number(url.searchParams.get("limit"));
    const items = toItems(limit, Number(url.searchParams.get("page") ?? 1));
    const data = { totalRecords, pageCount: Math.ceil(totalRecords / limit), items };
    return new Response(JSON.stringify({ success: true, data }));
  });
}
const countStoredMembers = async () => (await query("SELECT id FROM ms_member")).length;

test("all rows are pulled from a backend that counts pages but ignores the page number", async () => {
  const all = createMembers(900);
  answerWith((limit) => all.slice(0, limit), 900);
  await pullMaster(["member"]);
  expect(await countStoredMembers()).toBe(900);
});

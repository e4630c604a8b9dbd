import { BRANCH_CONDITION, DRAWER_CONDITION, isOfBranch } from "./branchRows";
import { getDb, initDb, query } from "./database";
import { insertRecords } from "./insertRecords";

const ROWS = [
  { salesNum: "here", branchId: "B001" },
  { salesNum: "there", branchId: "B002" },
  { salesNum: "empty", branchId: "" },
  { salesNum: "none", branchId: null },
];

test.each([
  ["B001", ["empty", "here", "none"], ["here"]],
  ["", ["empty", "none"], ["empty", "here", "none", "there"]],
])("branch %p has the rows %j, and its drawer has %j", async (branch, ofBranch, inDrawer) => {
  await initDb();
  await insertRecords(getDb(), "tr_saleshead", ROWS, { or: "REPLACE" });
  const find = async (condition: string) => {
    const sql = `SELECT salesNum FROM tr_saleshead WHERE ${condition} ORDER BY salesNum`;
    return (await query(sql, [branch])).map(({ salesNum }) => salesNum);
  };
  expect(await find(BRANCH_CONDITION)).toEqual(ofBranch);
  expect(await find(DRAWER_CONDITION)).toEqual(inDrawer);
  const read = ROWS.filter((row) => isOfBranch(row, branch)).map(({ salesNum }) => salesNum);
  expect(read.sort()).toEqual(ofBranch);
});

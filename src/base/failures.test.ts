import { logAndReturn, logIfItFails, setFailureLog } from "./failures";

const fail = (message: string) => () => {
  throw new Error(message);
};

test("each kind of failure is logged once, including those from before the log was set", async () => {
  const told: unknown[][] = [];
  await logIfItFails("read a file", fail("gone"));
  setFailureLog((...line) => told.push(line));
  expect(told).toEqual([["read a file", new Error("gone")]]);

  await logIfItFails("read a file", fail("gone again"));
  await logIfItFails("store a row", async () => fail("disk is full")());
  expect(await Promise.reject("closed").catch(logAndReturn("open a drawer", 0))).toBe(0);
  await logIfItFails("do what works", () => "done");
  expect(told.slice(1)).toEqual([
    ["store a row", new Error("disk is full")],
    ["open a drawer", "closed"],
  ]);
});

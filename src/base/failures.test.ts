import { logAndReturn, logIfItFails, setFailureLog } from "./failures";

const createFailing = (message: string) => () => {
  throw new Error(message);
};

test("each kind of failure is logged once, including those from before the log was set", async () => {
  const logged: unknown[][] = [];
  await logIfItFails("read a file", createFailing("gone"));
  setFailureLog((...line) => logged.push(line));
  expect(logged).toEqual([["read a file", new Error("gone")]]);

  await logIfItFails("read a file", createFailing("gone again"));
  await logIfItFails("store a row", async () => createFailing("disk is full")());
  expect(await Promise.reject("closed").catch(logAndReturn("open a drawer", 0))).toBe(0);
  await logIfItFails("do what works", () => "done");
  expect(logged.slice(1)).toEqual([
    ["store a row", new Error("disk is full")],
    ["open a drawer", "closed"],
  ]);
});

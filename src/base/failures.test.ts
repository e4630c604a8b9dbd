import { ignoreFailure, noteFailure, setFailureLog } from "./failures";

const fail = (message: string) => () => {
  throw new Error(message);
};

test("tells of each failure once, also of those from before there was a log", async () => {
  const told: string[][] = [];
  await ignoreFailure("read a file", fail("gone"));
  setFailureLog((...line) => told.push(line));
  expect(told).toEqual([["read a file", "gone"]]);

  await ignoreFailure("read a file", fail("gone again"));
  await ignoreFailure("keep a row", async () => fail("disk is full")());
  await Promise.reject("closed").catch(noteFailure("open a drawer"));
  await ignoreFailure("do what works", () => "done");
  expect(told.slice(1)).toEqual([
    ["keep a row", "disk is full"],
    ["open a drawer", "closed"],
  ]);
});

test("tells nothing of what was typed or sent", async () => {
  const told: string[] = [];
  setFailureLog((_what, detail) => told.push(detail));
  const leaks = [`Unexpected token, "{"pin":"1234"}" is not JSON`, "header 'Bearer\nabc' is wrong"];
  for (const leak of leaks) await ignoreFailure(leak, fail(leak));
  expect(told.slice(-2)).toEqual(["Unexpected token, … is not JSON", "header … is wrong"]);
});

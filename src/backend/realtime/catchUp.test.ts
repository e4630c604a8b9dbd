import { catchUp, endCatchUp, onReconnected } from "./catchUp";

/** A task that ends when the test says so, and how often it has begun. */
function createTask() {
  const runs: { resolve: () => void; reject: () => void }[] = [];
  const run = () => new Promise<void>((resolve, reject) => runs.push({ resolve, reject }));
  return { runs, unsubscribe: onReconnected(run) };
}

const settle = () => new Promise((resolve) => setTimeout(resolve));

test("a second catch-up joins the first, and follows only when that has failed", async () => {
  const pull = createTask();
  const drain = createTask();
  void catchUp();
  void catchUp();
  drain.runs[0]?.resolve();
  await settle();
  expect([pull.runs.length, drain.runs.length]).toEqual([1, 1]);

  pull.runs[0]?.reject();
  await settle();
  expect([pull.runs.length, drain.runs.length]).toEqual([2, 2]);
  drain.runs[1]?.resolve();
  pull.runs[1]?.reject();
  await settle();
  expect(pull.runs).toHaveLength(2);

  drain.unsubscribe();
  void catchUp();
  void catchUp();
  endCatchUp();
  pull.runs[2]?.reject();
  await settle();
  expect([pull.runs.length, drain.runs.length]).toEqual([3, 2]);
  pull.unsubscribe();
});

import { createConnectionQueue } from "./connectionQueue";

const pause = (ms = 0) => new Promise((resolve) => setTimeout(resolve, ms));

test("a transaction waits for the statements before it and holds back those after it", async () => {
  const queue = createConnectionQueue();
  const order: string[] = [];
  const step = (name: string) => async () => {
    order.push(`${name} begins`);
    await pause();
    order.push(`${name} ends`);
  };
  await Promise.all([
    queue.run(step("first")),
    queue.run(step("second")),
    queue.runAlone(async (runInside) => {
      await runInside(step("inside"));
      await pause(5);
    }),
    queue.run(step("last")),
  ]);
  expect(order).toEqual([
    "first begins",
    "second begins",
    "first ends",
    "second ends",
    "inside begins",
    "inside ends",
    "last begins",
    "last ends",
  ]);
});

test("what waits for its own transaction fails with the cause, and the queue goes on", async () => {
  const queue = createConnectionQueue(20);
  const statement = async () => "done";
  const stuck = queue.runAlone(() => queue.run(statement));
  const innocent = queue.runAlone(statement);
  await expect(stuck).rejects.toThrow("use only the handle");
  await expect(innocent).rejects.toThrow("use only the handle");
  await expect(queue.run(statement)).resolves.toBe("done");
});

test("a long statement inside a transaction is no reason to give up", async () => {
  const queue = createConnectionQueue(20);
  const long = queue.runAlone((runInside) => runInside(() => pause(60)));
  await expect(queue.run(async () => "done")).resolves.toBe("done");
  await long;
});

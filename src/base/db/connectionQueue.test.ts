import { createConnectionQueue } from "./connectionQueue";

const pause = (ms = 0) => new Promise((resolve) => setTimeout(resolve, ms));

test("a transaction waits for earlier statements, and later statements wait for it", async () => {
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

test("a statement that waits for its own transaction fails, and the queue continues", async () => {
  const queue = createConnectionQueue(20);
  const statement = async () => "done";
  const stuck = queue.runAlone(() => queue.run(statement));
  const innocent = queue.runAlone(statement);
  await expect(stuck).rejects.toThrow("use only the handle");
  await expect(innocent).rejects.toThrow("use only the handle");
  await expect(queue.run(statement)).resolves.toBe("done");
});

test("a transaction with a long statement doesn't count as stuck", async () => {
  const queue = createConnectionQueue(20);
  const long = queue.runAlone((runInside) => runInside(() => pause(60)));
  await expect(queue.run(async () => "done")).resolves.toBe("done");
  await long;
});

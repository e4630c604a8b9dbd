import { clearAppLog, loadAppLog } from "../../base/appLog";
import { exec, initDb, query, queryFirst, run } from "../../base/db/database";
import { tr } from "../../base/i18n/lookup";
import { toBase64 } from "./bytes";
import { readEnvelope, readPayload } from "./printJob";
import { drainPrintQueue, enqueuePrint, pendingPrintCount } from "./printQueue";
import type { PrintTarget } from "./transport";

const lan = (host: string): PrintTarget => ({ transport: "lan", host, port: 9100 });
const DOCUMENT = Uint8Array.of(1);

beforeEach(async () => {
  await initDb();
  await exec("DELETE FROM tr_printqueue");
});

test("a job without a printer gets one, keeps it after a failure, and is never given up", async () => {
  await enqueuePrint(DOCUMENT, null, { kind: "kitchen", label: " T1 " });
  const resolveTarget = jest.fn(async () => ({ target: lan("10.0.0.2"), name: "Dapur" }));
  const fail = async () => ({ ok: false });
  for (let drain = 0; drain < 5; drain += 1) {
    const result = await drainPrintQueue({ send: fail, resolveTarget });
    expect(result).toEqual({ attempted: 1, sent: 0, failed: 1, remaining: 1 });
  }
  expect(resolveTarget.mock.calls).toEqual([[{ name: "", kind: "kitchen" }]]);
  const job = await queryFirst<{ status: string; target: string }>("SELECT * FROM tr_printqueue");
  expect(job?.status).toBe("gagal");
  expect(JSON.parse(job?.target ?? "")).toEqual({
    target: lan("10.0.0.2"),
    name: "Dapur",
    kind: "kitchen",
    label: "T1",
    retries: 5,
  });
  expect(await drainPrintQueue({ send: async () => ({ ok: true }) })).toEqual({
    attempted: 1,
    sent: 1,
    failed: 0,
    remaining: 0,
  });
  expect(await query("SELECT 1 FROM tr_printqueue")).toEqual([]);
});

test("a printer that was sold holds nobody up", async () => {
  for (let job = 0; job < 60; job += 1) await enqueuePrint(DOCUMENT, lan("10.0.0.9"), {});
  await exec("UPDATE tr_printqueue SET status = 'gagal'");
  await enqueuePrint(DOCUMENT, lan("10.0.0.2"), {});
  const send = async (target: PrintTarget) => {
    if ("host" in target && target.host === "10.0.0.2") return { ok: true };
    throw new Error("gone");
  };
  const result = { attempted: 2, sent: 1, failed: 1, remaining: 60 };
  expect(await drainPrintQueue({ send })).toEqual(result);
});

test("what is asked for twice at once is printed once, the oldest first", async () => {
  for (const byte of [1, 2, 3]) await enqueuePrint(Uint8Array.of(byte), lan("10.0.0.2"), {});
  const sent: number[] = [];
  const send = async (_target: PrintTarget, bytes: Uint8Array) => {
    await new Promise((resolve) => setTimeout(resolve, 5));
    sent.push(...bytes);
    return { ok: true };
  };
  const results = await Promise.all([drainPrintQueue({ send }), drainPrintQueue({ send })]);
  expect(results.map((result) => result.sent)).toEqual([3, 3]);
  expect(sent).toEqual([1, 2, 3]);
});

test("what can't be read or has no printer stays, and counts as waiting", async () => {
  await enqueuePrint(DOCUMENT, null, { kind: "receipt" });
  await enqueuePrint(new Uint8Array(), lan("10.0.0.2"), {});
  await run("INSERT INTO tr_printqueue (id, payload, target) VALUES ('odd', '*', 'Dapur')");
  const resolveTarget = async ({ name }: { name: string }) => {
    if (name === "Dapur") return { target: lan("10.0.0.2"), name };
    throw new Error("no station");
  };
  expect(await drainPrintQueue({ send: async () => ({ ok: true }), resolveTarget })).toEqual({
    attempted: 0,
    sent: 0,
    failed: 0,
    remaining: 3,
  });
  expect(await pendingPrintCount()).toBe(3);
});

test("what has waited for more than a day is not printed, and the log says so once", async () => {
  for (const no of [1, 2, 3]) await enqueuePrint(Uint8Array.of(no), lan("10.0.0.2"), {});
  const yesterday = new Date(Date.now() - 25 * 3_600_000).toISOString();
  await run("UPDATE tr_printqueue SET createdAt = ? WHERE payload <> ?", [
    yesterday,
    toBase64(Uint8Array.of(3)),
  ]);
  await clearAppLog();
  const send = jest.fn(async () => ({ ok: false }));
  await drainPrintQueue({ send });
  expect(await drainPrintQueue({ send })).toMatchObject({ attempted: 1, remaining: 1 });
  expect(send).toHaveBeenCalledTimes(2);
  const lines = (await loadAppLog()).map(({ message }) => message);
  expect(lines.filter((line) => line === `${tr("prn_outdated")}: 2`)).toHaveLength(1);
});

const NOTHING = { target: null, name: "", kind: "raw", label: "", retries: 0 };

test.each([
  [null, {}],
  ["Dapur", { name: "Dapur" }],
  ["{", {}],
  [
    '{"kind":"queue-slip","retries":2.9,"name":5,"label":"A-1"}',
    { kind: "queue", retries: 2, label: "A-1" },
  ],
  ['{"target":{"transport":"fax"},"retries":"3"}', {}],
  ['{"target":{"transport":"usb"},"retries":-1}', { target: { transport: "usb" } }],
])("the envelope %j of an older version", (stored, read) => {
  expect(readEnvelope(stored)).toEqual({ ...NOTHING, ...read });
});

test("documents of older versions are read too", () => {
  expect(readPayload(JSON.stringify({ bytesB64: toBase64(DOCUMENT) }))).toEqual(DOCUMENT);
  expect(readPayload("{}")).toHaveLength(0);
});

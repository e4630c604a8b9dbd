import type { DemoBackend } from "../../../demo/backend";
import { connectDevice } from "../../../tests/unit/device";
import { ApiPath } from "./apiPath";
import { apiPost } from "./httpRequests";

let backend: DemoBackend;
beforeAll(async () => {
  backend = await connectDevice();
});
afterAll(() => backend.close());

/** Sends a request and returns the headers that the backend received. */
async function sendAndReadHeaders(idempotencyKey: string, terminalCode = "K01") {
  const terminal = { terminalCode, branchId: "B001" };
  await apiPost(ApiPath.checkBranch, {}, { idempotencyKey, terminal });
  return backend.requests.at(-1)?.headers ?? {};
}

test("a key of ASCII characters is sent unchanged, any other as a short hash", async () => {
  const id = "0199f0a2-7c1e-7000-8000-3f2a5b6c7d8e";
  const plain = `${id}:move:Teras 100% ~A`;
  expect((await sendAndReadHeaders(plain))["idempotency-key"]).toBe(plain);

  const names = [
    "Café 1",
    "Cafè 1",
    "Cafe\n1",
    "Cafe\u00001",
    "Cafe\u007f1",
    "東".repeat(20),
    "🍜",
  ];
  const keys = new Set<unknown>();
  for (const name of names) {
    const headers = await sendAndReadHeaders(`${id}:move:${name}`);
    expect(headers["idempotency-key"]).toMatch(/^[0-9a-f]{32}$/);
    expect(headers["x-idempotency-key"]).toBe(headers["idempotency-key"]);
    keys.add(headers["idempotency-key"]);
  }
  expect(keys.size).toBe(names.length);
});

test("other characters in a terminal's code are percent-encoded", async () => {
  const { "x-terminal-code": code } = await sendAndReadHeaders("1", "KASIR 東-1\n");
  expect(code).toBe("KASIR %e6%9d%b1-1%0a");
});

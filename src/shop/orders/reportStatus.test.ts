import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { keepOnlyItems, listOutbox } from "../../backend/outbox/outbox";
import { reportOrderStatus } from "./reportStatus";

let backend: DemoBackend;

beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
});
afterEach(() => backend.close());

const statusOf = (id: number) => backend.merchant.orders.find((order) => order.id === id)?.status;
const listQueuedStatuses = () => listOutbox().map(({ payload }) => payload.target);

test("an order is reported as in progress before it is reported as ready", async () => {
  const order = { serverId: 1201, salesNum: "TRX-1201" };
  expect(await reportOrderStatus({ ...order, status: "Diproses" })).toMatchObject({ ok: true });
  expect(statusOf(1201)).toBe("ACCEPTED");
  expect(await reportOrderStatus({ ...order, status: "Selesai" })).toMatchObject({ ok: true });
  expect(statusOf(1201)).toBe("READY");
  expect(listQueuedStatuses()).toEqual([]);
});

test("a status that couldn't be sent is queued, and later ones are queued behind it", async () => {
  const order = { serverId: 1201, salesNum: "TRX-1201" };
  backend.answerNext("PUT api/merchant/orders/1201/status", { drop: "before" });
  await reportOrderStatus({ ...order, status: "Diproses" });
  const result = await reportOrderStatus({ ...order, status: "Selesai" });
  expect(result).toMatchObject({ ok: false, reason: "offline" });
  expect(statusOf(1201)).toBe("PENDING");
  expect(listQueuedStatuses()).toEqual(["ACCEPTED", "IN_PROGRESS", "READY"]);
});

test.each([503, 500, 429])(
  "a status that the backend answers with %i is queued, and so is the next one",
  async (status) => {
    keepOnlyItems([]);
    const order = { serverId: 1201, salesNum: "TRX-1201" };
    await reportOrderStatus({ ...order, status: "Diproses" });
    backend.answerNext("PUT api/merchant/orders/1201/status", { status });
    const result = await reportOrderStatus({ ...order, status: "Selesai" });
    expect(result).toMatchObject({ ok: false, reason: "offline" });
    expect(listQueuedStatuses()).toEqual(["IN_PROGRESS", "READY"]);
  },
);

import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { keepOnly, listOutbox } from "../../backend/outbox/outbox";
import { reportOrderStatus } from "./reportStatus";

let backend: DemoBackend;

beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
});
afterEach(() => backend.close());

const statusOf = (id: number) => backend.merchant.orders.find((order) => order.id === id)?.status;
const targets = () => listOutbox().map(({ payload }) => payload.target);

test("an order is begun before it is ready", async () => {
  const order = { serverId: 1201, salesNum: "TRX-1201" };
  expect(await reportOrderStatus({ ...order, status: "Diproses" })).toMatchObject({ ok: true });
  expect(statusOf(1201)).toBe("ACCEPTED");
  expect(await reportOrderStatus({ ...order, status: "Selesai" })).toMatchObject({ ok: true });
  expect(statusOf(1201)).toBe("READY");
  expect(targets()).toEqual([]);
});

test.each<ScriptedAnswer>([{ drop: "before" }, { status: 503 }, { status: 429 }])(
  "what the backend answers with %j waits in its order, and later reports behind it",
  async (answer) => {
    keepOnly([]);
    const order = { serverId: 1201, salesNum: "TRX-1201" };
    backend.answerNext("PUT api/merchant/orders/1201/status", answer);
    await reportOrderStatus({ ...order, status: "Diproses" });
    const result = await reportOrderStatus({ ...order, status: "Selesai" });
    expect(result).toMatchObject({ ok: false, reason: "offline" });
    expect(statusOf(1201)).toBe("PENDING");
    expect(targets()).toEqual(["ACCEPTED", "IN_PROGRESS", "READY"]);
  },
);

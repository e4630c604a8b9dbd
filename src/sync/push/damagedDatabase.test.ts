/*
 * Replaces `openDatabase` with one that rejects, queues a payment and a receipt, and pushes both
 * to a demo backend. The paths that the backend has recorded show whether each entry got through
 * without the database.
 */
import { connectDevice, signIn } from "../../../tests/unit/device";
import { enqueueSync } from "../../backend/outbox/outbox";
import { pushAll } from "./push";
import { pushTiming } from "./pushTiming";

jest.mock("../../platform/database", () => ({
  ...jest.requireActual("../../platform/database"),
  openDatabase: () => Promise.reject(new Error("damaged")),
}));

test("payments and receipts are sent although the database is damaged", async () => {
  pushTiming.betweenItemsMs = 0;
  const backend = await connectDevice();
  signIn(backend);
  const at = new Date().toISOString();
  enqueueSync("other", {
    op: "pos-settle",
    serverId: 1,
    salesNum: "S1",
    method: "CASH_ON_COUNTER",
    amountPaid: 5,
    clientId: "c1",
    at,
  });
  enqueueSync("receipt", { email: "a@b.cd", no: "S1", total: 5, method: "Tunai" });
  // The push itself may fail here. Only the requests that reached the backend count, so its
  // rejection is swallowed.
  await pushAll().catch(() => null);
  const requestedPaths = backend.requests.map(({ path }) => path);
  await backend.close();
  expect(requestedPaths).toContain("sales/receipt-email");
  expect(requestedPaths).toContain("api/merchant/orders/pos/payment");
});

import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { keepOnlyItems, listOutbox } from "../../backend/outbox/outbox";
import { mailReceipt } from "./mailReceipt";
import { resetInvoiceEmailCache } from "./receiptEmail";

let backend: DemoBackend;

beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  resetInvoiceEmailCache();
  keepOnlyItems([]);
});
afterEach(() => backend.close());

const SALE = { no: "S1", total: 81_940, method: "Tunai" };
const SEND = "POST api/merchant/orders/{orderId}/send-receipt";

test.each([
  ["sent at once", { clientId: "srv-1201" }, {}, "hist_mail_sent", 0],
  ["of a sale that the backend doesn't have", {}, {}, "hist_mail_queued", 1],
  ["refused by the backend", { clientId: "srv-1201" }, { status: 422 }, "hist_mail_off", 1],
  [
    "sent without an answer",
    { clientId: "srv-1201" },
    { drop: "before" as const },
    "hist_mail_queued",
    1,
  ],
])(
  "a receipt that is %s is queued unless it was sent",
  async (_what, saleIds, answer, message, queued) => {
    backend.answerNext(SEND, answer);
    expect(await mailReceipt(" ani@example.com ", { ...SALE, ...saleIds })).toBe(message);
    expect(listOutbox().map(({ kind, payload }) => ({ kind, payload }))).toEqual(
      Array(queued).fill({ kind: "receipt", payload: { email: "ani@example.com", ...SALE } }),
    );
  },
);

test("no e-mail is sent if the merchant wants none, or if the address is invalid", async () => {
  backend.answerNext("GET api/merchant/email-delivery-settings", { body: { data: {} } });
  expect(await mailReceipt("ani@example.com", { ...SALE, clientId: "srv-1201" })).toBe(
    "hist_mail_off",
  );
  expect(backend.requests).toHaveLength(1);
  expect(await mailReceipt("ani@example", SALE)).toBe("hist_mail_bad");
  expect(listOutbox()).toHaveLength(1);
});

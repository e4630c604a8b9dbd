/**
 * Requests that are sent immediately, get no answer, and are repeated by the next push of the
 * queue.
 */

import type { DemoBackend, ScriptedAnswer } from "../../demo/backend";
import { connectTill } from "../../tests/unit/device";
import { isBeingSentDirectly } from "../backend/outbox/directSends";
import { keepOnlyItems, listOutbox } from "../backend/outbox/outbox";
import { findUnsentItems } from "../backend/outbox/unsentItems";
import { exec, initDb, withTransaction } from "../base/db/database";
import { readRecord, readText } from "../base/reading";
import { persistDeposit, persistTopup } from "../shop/members/topUp";
import { moveSaleItems } from "../shop/moves/moveSaleItems";
import { mirrorSettleToServer } from "../shop/payment/settleMirror";
import { reportUsedVouchers } from "../shop/sales/voucherBurns";
import { cashOpenBe } from "../shop/shifts/cashRegister";
import {
  createOpeningEntries,
  sendCashMove,
  sendShiftOpening,
} from "../shop/shifts/sendShiftChanges";
import { cashMovePayload } from "../shop/shifts/workforceOperations";
import { persistPayChangeDb } from "../shop/voids/changePayment";
import { onSaleReportEnded } from "../shop/voids/reportSaleChange";
import { persistVoidDb } from "../shop/voids/voidSale";
import { persistVoucherOp } from "../shop/vouchers/voucherOperations";
import { pushUntilEmpty } from "../sync/push/pushUntilEmpty";
import "./wiring";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectTill();
  await initDb();
  keepOnlyItems([]);
  await exec(`DELETE FROM tr_saleshead; DELETE FROM tr_salesmenu; DELETE FROM tr_kvoprocessqueue;
    INSERT INTO tr_saleshead (salesNum, client_id, branchId, tableNo, status, onlineOrderId, grandTotal)
      VALUES ('S1', 'c1', 'B001', 'A1', 'open', '1201', 40000);
    INSERT INTO tr_salesmenu (id, salesNum, menuName, qty, price, subtotal)
      VALUES ('l1', 'S1', 'Sate', 2, 20000, 40000), ('l2', 'S1', 'Teh', 1, 5000, 5000)`);
});
afterEach(() => backend.close());

const ORDERS = "api/merchant/orders";
const DRAWERS = "api/merchant/cash-registers/sessions";
const topUp = { memberId: "MC101", amount: 50_000, method: "Tunai", note: "Arisan" };
const waitForSaleReport = () => new Promise<void>((resolve) => onSaleReportEnded(resolve));

async function moveCash(): Promise<void> {
  await cashOpenBe(100_000);
  const payload = cashMovePayload("PAID_OUT", 5000, "Es batu", "501");
  await sendCashMove({ id: "move-1", kind: "other", payload });
}

async function refund(): Promise<void> {
  backend.answerNext(`POST ${ORDERS}/{id}/cancel`, { status: 409, body: { code: "PAID" } });
  backend.answerNext(`POST ${ORDERS}/{id}/void`, { status: 409, body: { code: "PAID" } });
  await Promise.all([waitForSaleReport(), persistVoidDb("S1", " Salah input ")]);
}

test.each<[string, string, () => unknown]>([
  [
    "a drawer's opening",
    DRAWERS,
    () => sendShiftOpening(createOpeningEntries({ shiftId: "1", cash: 9, note: "" })),
  ],
  ["cash that moved", `${DRAWERS}/{sessionId}/movements`, moveCash],
  ["a quick top-up", "member-deposit-withdrawal/topup", () => persistDeposit(topUp)],
  ["a top-up", "member-deposit-withdrawal/topup", () => persistTopup(topUp)],
  [
    "a payment in two ways",
    `${ORDERS}/pos/payment`,
    () =>
      mirrorSettleToServer({
        salesNum: "S1",
        clientId: "c1",
        methodLabel: "QRIS",
        amount: 40_000,
        payments: [
          { method: "Tunai", amount: 10_000 },
          { method: "QRIS", amount: 30_000 },
        ],
      }),
  ],
  [
    "a void",
    "order/finish",
    () => Promise.all([waitForSaleReport(), persistVoidDb("S1", "Salah input")]),
  ],
  ["a refund", `${ORDERS}/pos/refund`, refund],
  [
    "a corrected payment",
    "order/finish",
    () => Promise.all([waitForSaleReport(), persistPayChangeDb("S1", "QRIS")]),
  ],
  [
    "moved dishes",
    "order/move-items",
    () => moveSaleItems({ fromSalesNum: "S1", toTableNo: "B2", moves: [{ id: "l2", qty: 1 }] }),
  ],
  [
    "a locked voucher",
    "posv1/qel-voucher/lock",
    () => persistVoucherOp("lock", { id: "TEMAN15", kode: "TEMAN15" }),
  ],
  [
    "a used voucher",
    "api/v1/terminals/{id}/vouchers/burn",
    () => {
      const use = { ok: true, code: "TEMAN15", amount: 15_000 };
      return withTransaction((tx) => reportUsedVouchers([use], "c1", tx));
    },
  ],
])(
  "a request that is repeated under the same idempotency key has the same body: %s",
  async (_, path, sendRequest) => {
    backend.answerNext(`POST ${path}`, { drop: "after" });
    await sendRequest();
    const isQueued = () =>
      listOutbox().length > 0 && !listOutbox().some(({ id }) => isBeingSentDirectly(id));
    while (!isQueued()) await new Promise(setImmediate);
    await pushUntilEmpty();
    const bodies = new Map<string, unknown[]>();
    for (const { path, headers, body } of backend.requests) {
      const key = readText(headers["idempotency-key"] ?? readRecord(body).idempotencyKey);
      if (key) bodies.set(`${path} ${key}`, [...(bodies.get(`${path} ${key}`) ?? []), body]);
    }
    const repeated = [...bodies.values()].filter(({ length }) => length > 1);
    expect(repeated).not.toEqual([]);
    for (const [first, ...others] of repeated) {
      for (const other of others) expect(other).toEqual(first);
    }
  },
);

test.each<[string, ScriptedAnswer[]]>([
  ["at once", []],
  ["with the push", [{ drop: "before" }]],
])(
  "a backend that refuses unknown fields gets the moved dishes without them: %s",
  async (_, before) => {
    const path = "order/move-items";
    const refusal = { status: 400, body: { error: "VALIDATION_ERROR" } };
    for (const answer of [...before, refusal]) backend.answerNext(`POST ${path}`, answer);
    await moveSaleItems({ fromSalesNum: "S1", toTableNo: "B2", moves: [{ id: "l2", qty: 1 }] });
    await pushUntilEmpty();
    const moveRequests = backend.requests.filter((request) => request.path === path);
    const [refused, taken] = moveRequests.slice(before.length);
    const { fromOrderId, moveLines, ...move } = readRecord(refused?.body);
    expect([fromOrderId, moveLines]).toEqual([1201, expect.anything()]);
    expect(taken?.body).toEqual(move);
    // The backend may return the stored refusal for the same key, or accept only one body for each
    // key.
    expect(taken?.headers["idempotency-key"]).not.toBe(refused?.headers["idempotency-key"]);
    expect(findUnsentItems("move-items")).toEqual([]);
  },
);

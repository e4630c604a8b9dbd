/*
 * Answers staff requests from one till and keeps what they change in the merchant's `floor`.
 * `createStaffHandler` hands each handler the terminal with its branch, the body, the merchant and
 * the request. A stock count is started first; its items are then read and filled in one by one
 * under the count's ID. A voucher burn and its later release are tied together by the idempotency
 * key that the till sends.
 */
import { randomUUID } from "node:crypto";
import { readNumber, readText, readWhole } from "../../src/base/reading";
import { findOpenCashSession } from "../cashRegister";
import { bookExpense } from "../expenses";
import type { DemoFloor, DemoStockCount } from "../floor";
import { ok, type Route, type RouteRequest, refuse } from "../route";
import { createStaffHandler } from "../terminals";
import { redeemVoucher } from "../vouchers";

/** The routes for a till's photos, expenses, stock counts, tables and vouchers. */
export const tillOperationRoutes: Route[] = [
  {
    method: "POST",
    path: "api/v1/terminals/{id}/uploads",
    ...createStaffHandler((_branchTerminal, _body, { floor }, { body, headers }) => {
      // The file comes from the request's own body, since only form data can carry one. Another
      // kind of body becomes null and gets the same refusal as a missing or empty file.
      const file = body instanceof FormData ? body.get("file") : null;
      if (!(file instanceof File) || file.size === 0) {
        return refuse(422, "FILE_MISSING", "Berkas wajib dilampirkan.");
      }
      // Encoding keeps a slash or space in the name from breaking the URL: `nota 1.jpg` becomes
      // `nota%201.jpg`.
      const name = encodeURIComponent(file.name);
      // The UUID keeps two photos of the same name apart. The whole URL is the map key, so a
      // lookup must use the same host and the encoded name.
      const url = `http://${headers.host}/demo/uploads/${randomUUID()}/${name}`;
      floor.uploads.set(url, file);
      return ok({ url }, 201);
    }),
  },
  {
    method: "POST",
    path: "api/v1/terminals/{id}/expenses",
    ...createStaffHandler(({ terminal }, body, { floor, cashRegister }) => {
      const clientExpenseId = readText(body.clientExpenseId);
      const amount = readNumber(body.amount);
      // Fractions and NaN are refused here, so a booked amount is a whole number.
      if (!clientExpenseId || !Number.isInteger(amount)) {
        return refuse(422, "VALIDATION_ERROR", "Pengeluaran butuh ID dan jumlah.");
      }
      // The client's ID shows whether the expense was booked before. Without an open cash session,
      // `cashSessionId` is undefined and the expense is booked all the same.
      const { expense, isKnown } = bookExpense(floor, {
        clientExpenseId,
        terminalId: terminal.id,
        cashSessionId: findOpenCashSession(cashRegister, terminal.id)?.id,
        kind: readText(body.kind),
        amount,
        note: readText(body.note),
        occurredAt: readText(body.occurredAt),
        photoUrl: readText(body.photoUrl),
      });
      const { id, photoUrl } = expense;
      // A repeated report gets a 409 that still carries the recorded ID and photo URL, so the till
      // can link its own entry to the existing expense.
      return isKnown
        ? {
            ...refuse(409, "EXPENSE_ALREADY_EXISTS", "Pengeluaran sudah tercatat."),
            existingId: id,
            photoUrl,
          }
        : ok({ id, photoUrl }, 201);
    }),
  },
  {
    method: "GET",
    path: "api/v1/terminals/{id}/stock-counts/current",
    ...createStaffHandler(({ terminal }, _body, { floor }) => {
      // New counts are pushed to the end, so the last match is the till's newest. A till without a
      // count gets null as a successful answer, not a 404.
      const count = floor.stockCounts.findLast(({ terminalId }) => terminalId === terminal.id);
      return ok(count ? { id: count.id, note: count.note, startedAt: count.startedAt } : null);
    }),
  },
  {
    method: "POST",
    path: "api/v1/terminals/{id}/stock-counts",
    ...createStaffHandler(
      ({ branch, terminal }, { note }, { catalogue, floor: { stockCounts } }) => {
        // The snapshot holds the stock at the start of the count, so later stock changes don't
        // alter it. Items with a null stock are left out, while a stock of 0 is counted. The ID
        // follows the list's length, which works as long as no count is removed.
        const count: DemoStockCount = {
          id: stockCounts.length + 1,
          terminalId: terminal.id,
          note: readText(note),
          startedAt: new Date().toISOString(),
          items: catalogue.items
            .filter(({ branchId, stockQty }) => branchId === branch.id && stockQty !== null)
            .map(({ id, name, stockQty }) => ({
              itemType: "MENU",
              itemId: id,
              name,
              snapshotQty: stockQty ?? 0,
              countedQty: null,
            })),
        };
        stockCounts.push(count);
        return ok({ id: count.id, startedAt: count.startedAt }, 201);
      },
    ),
  },
  {
    method: "GET",
    path: "api/v1/terminals/{id}/stock-counts/{countId}/items",
    ...createStaffHandler((_branchTerminal, _body, { floor }, request) => {
      const count = findStockCount(floor, request);
      return count ? ok({ items: count.items }) : refuseStockCount();
    }),
  },
  {
    method: "PUT",
    path: "api/v1/terminals/{id}/stock-counts/{countId}/items",
    ...createStaffHandler(
      (_branchTerminal, { itemType, itemId, countedQty }, { floor }, request) => {
        // Type and ID are compared strictly, so the ID must arrive with the same JSON type as in
        // the catalogue. An unknown count and an unknown item share one refusal.
        const item = findStockCount(floor, request)?.items.find(
          (each) => each.itemType === itemType && each.itemId === itemId,
        );
        if (!item) return refuseStockCount();
        // Changes the stored item in place, so sending a quantity again replaces the earlier one.
        item.countedQty = readWhole(countedQty);
        return ok({ countedQty: item.countedQty });
      },
    ),
  },
  {
    method: "POST",
    path: "api/v1/terminals/{id}/tables/{tableId}/transition",
    ...createStaffHandler(({ branch }, { status, guestName, partySize }, { floor }, { params }) => {
      // Path parameters are text, hence the `String(id)`. The branch check keeps a till from
      // changing another branch's table.
      const table = floor.tables.find(
        ({ id, branchId }) => String(id) === params.tableId && branchId === branch.id,
      );
      if (!table) return refuse(404, "TABLE_NOT_FOUND", "Meja tidak ditemukan.");
      if (status !== "AVAILABLE" && status !== "OCCUPIED") {
        return refuse(422, "VALIDATION_ERROR", "Status meja tidak dikenal.");
      }
      const isOccupied = status === "OCCUPIED";
      // Freeing a table or sending no party size gives null, which skips the capacity check. At a
      // table for 4, a party of 4 passes and one of 5 gets the 409.
      const guests = isOccupied && partySize ? readWhole(partySize) : null;
      if (guests && guests > table.capacity) {
        return refuse(409, "TABLE_CAPACITY_EXCEEDED", `Meja hanya untuk ${table.capacity} tamu.`);
      }
      // Must run before the assignment below overwrites the old status. Sending `OCCUPIED` again,
      // for example with a new guest name, keeps the time at which the table was taken.
      if (table.status !== status) table.statusSince = new Date().toISOString();
      Object.assign(table, {
        status,
        guestName: isOccupied && guestName ? readText(guestName) : null,
        partySize: guests,
      });
      return ok(table);
    }),
  },
  {
    method: "POST",
    path: "api/v1/terminals/{id}/vouchers/burn",
    ...createStaffHandler((_branchTerminal, body, { floor: { vouchers, redemptions } }) => {
      const idempotencyKey = readText(body.idempotencyKey);
      if (!idempotencyKey) return refuse(422, "VALIDATION_ERROR", "Kunci idempoten wajib diisi.");
      // The key is checked before the voucher, so a repeated request gets its first redemption
      // back even if the voucher can't be used any more.
      const existing = redemptions.find((each) => each.idempotencyKey === idempotencyKey);
      if (existing) return ok({ ok: true, redemptionId: existing.id, replayed: true });
      const voucher = vouchers.find(({ code }) => code === body.code);
      if (!voucher) return refuse(404, "VOUCHER_NOT_FOUND", "Voucher tidak ditemukan.");
      const sale = readText(body.orderClientId);
      const redemption = redeemVoucher({ vouchers, redemptions }, voucher, sale, idempotencyKey);
      if (!redemption) {
        return refuse(409, "VOUCHER_USED_UP", "Voucher sudah habis atau tidak berlaku.");
      }
      return ok({ ok: true, redemptionId: redemption.id }, 201);
    }),
  },
  {
    method: "POST",
    path: "api/v1/terminals/{id}/vouchers/release",
    ...createStaffHandler(
      (_branchTerminal, { idempotencyKey }, { floor: { vouchers, redemptions } }) => {
        const redemption = redemptions.find((each) => each.idempotencyKey === idempotencyKey);
        if (!redemption) return refuse(404, "REDEMPTION_NOT_FOUND", "Voucher belum dipakai.");
        const voucher = vouchers.find(({ code }) => code === redemption.code);
        // The flag is read before it is set, so the quota grows once per redemption: a first
        // release takes it from 4 to 5, and a second leaves it at 5 with the same answer.
        if (voucher && !redemption.isReleased) voucher.quota += 1;
        redemption.isReleased = true;
        return ok({ ok: true, released: true });
      },
    ),
  },
];

/**
 * Finds a count only under the terminal in the path, so another till's count looks unknown. The
 * count ID is compared as text because it comes from the path.
 */
function findStockCount({ stockCounts }: DemoFloor, { params }: RouteRequest) {
  return stockCounts.find(
    ({ id, terminalId }) => String(id) === params.countId && terminalId === params.id,
  );
}

const refuseStockCount = () => refuse(404, "STOCK_COUNT_NOT_FOUND", "Opname tidak ditemukan.");

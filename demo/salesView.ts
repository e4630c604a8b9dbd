/*
 * Turns one order into an HTML article: a heading with its state, a line of facts, a table of
 * dishes, total, payments and refund, then the order's reason and the changes that tills have
 * reported. The order's branch is looked up first, because every amount and time is formatted for
 * it, and it is passed on to the payment rows. Reported changes are loose JSON records, so their
 * fields go through the reading helpers before they become sentences.
 */
import { type JsonRecord, readList, readRecord, readText } from "../src/base/reading";
import type { Branch } from "./branches";
import { formatMoney, formatTime } from "./format";
import { type Html, html } from "./html";
import type { Merchant } from "./merchant";
import {
  type DemoOrder,
  type DemoPayment,
  dishIdsForVoid,
  reportedChangesOf,
  toDishIdForVoid,
} from "./orders";
import { refundedOf } from "./refunds";

export function drawSale(order: DemoOrder, merchant: Merchant): Html {
  const { branches, staff } = merchant;
  const branch = branches.find(({ id }) => id === order.branchId);
  // Without a branch, no amount or time could be formatted, so the sale is drawn as nothing.
  if (!branch) return html``;
  const refunded = refundedOf(order);
  const cashier = staff.find(({ id }) => id === order.userId)?.name ?? "";
  const tableText = order.tableNumber ? `table ${order.tableNumber}` : "";
  // These appear in this order after the time. Empty ones are filtered out below, so an order
  // without a table leaves no stray separator.
  const facts = [order.orderType, tableText, order.customerName, order.terminalCode, cashier];
  // The order was cancelled before anybody paid.
  const isCancelled = order.status === "CANCELLED" && order.paymentStatus === "UNPAID";
  // Only the visible text changes: a cancelled, unpaid order reads CANCELLED but keeps the CSS
  // class UNPAID. One cancelled in any other payment state still shows that state.
  const state = isCancelled ? "CANCELLED" : order.paymentStatus;
  return html`<article>
  <h3>${order.orderNumber} <mark class="${order.paymentStatus}">${state}</mark></h3>
  <p>${[formatTime(order.createdAt, branch), ...facts].filter(Boolean).join(" · ")}</p>
  <table>
    ${order.items.map(
      ({ quantity, name, notes, unitPrice }) =>
        html`<tr><td>${quantity} × ${name}${notes ? html`<small>${notes}</small>` : ""}<td>${formatMoney(quantity * unitPrice, branch)}</tr>`,
    )}
    <tr class="sum"><td>Total<td>${formatMoney(order.total, branch)}</tr>
    ${order.payments.map((payment) => drawPayment(payment, branch))}
    ${refunded ? html`<tr><td>Refunded<td>−${formatMoney(refunded, branch)}</tr>` : ""}
  </table>
  ${order.reason ? html`<p>${order.reason}</p>` : ""}
  ${reportedChangesOf(order, merchant).map((change) => html`<p>The till: ${describeChange(change, order)}</p>`)}
</article>`;
}

function drawPayment(
  { method, amount, parts = [], tip, proofUrl = "" }: DemoPayment,
  branch: Branch,
): Html {
  const ways = parts.map((part) => `${part.method} ${formatMoney(part.amount, branch)}`);
  const notes = [...ways, proofUrl].filter(Boolean);
  return html`<tr><td>${method}${tip ? ` with a tip of ${formatMoney(tip, branch)}` : ""}${notes.map((note) => html`<small>${note}</small>`)}<td>${formatMoney(amount, branch)}</tr>`;
}

/**
 * Describes a change that a till has reported. Voided dishes are shown by name instead of their id.
 */
function describeChange(change: JsonRecord, { items }: DemoOrder): string {
  const { action, method, voidLines, reason } = change;
  if (action === "change-payment") return `paid by ${readText(method)} instead`;
  if (action !== "void") return readText(action);
  const dishes = readList(voidLines).map((line) => {
    const { id, qty } = readRecord(line);
    // An item can answer to several ids, so the reported id is converted and then looked for in
    // each item's list. The first match wins; without one, the id itself is shown.
    const item = items.find((each) => dishIdsForVoid(each).includes(toDishIdForVoid(readText(id))));
    return `${readText(qty)} × ${item?.name ?? readText(id)}`;
  });
  const why = reason ? ` (${readText(reason)})` : "";
  // With no dishes listed, the joined text is empty and the whole order is meant: the reason
  // "spilled" then gives "void as a whole (spilled)".
  return `void ${dishes.join(", ") || "as a whole"}${why}`;
}

/*
 * Draws two parts of the demo page from the data in `merchant.floor`: the expenses with their
 * approvals, and the stock counts. These records name only a terminal, so the branch, which
 * decides how times and amounts are formatted, is found through its terminals. The exported style
 * belongs to the photos in the expense rows.
 */
import type { Branch } from "./branches";
import type { DemoExpense } from "./expenses";
import type { DemoStockCount } from "./floor";
import { formatMoney, formatTime } from "./format";
import { type Html, html } from "./html";
import type { Merchant } from "./merchant";

/**
 * Draws the expenses and petty cash entries that tills have reported. The last reported one comes
 * first.
 */
export function drawExpenses(merchant: Merchant): Html {
  // Copies the list first, because `reverse` would otherwise reorder the stored expenses at each
  // drawing.
  const rows = [...merchant.floor.expenses].reverse().map((each) => drawExpense(each, merchant));
  return rows.length
    ? html`<article class="wide" aria-label="Expenses"><table>${rows}</table></article>`
    : html`<p class="none">None yet.</p>`;
}

function drawExpense(expense: DemoExpense, { branches, floor, staff }: Merchant): Html {
  const { clientExpenseId, terminalId, kind, account, amount, note, occurredAt, photoUrl } =
    expense;
  const branch = branchOf(terminalId, branches);
  // An expense from a terminal that no branch has leaves an empty row, as its amount and time
  // can't be formatted.
  if (!branch) return html``;
  // Looked up at each drawing, because an approval is stored apart from its expense and can be
  // deleted again.
  const approval = floor.approvals.get(clientExpenseId);
  const approver = staff.find(({ id }) => id === approval?.approvedBy)?.name;
  // Entries without a value, such as a missing account, are filtered out before joining, so no
  // double separator appears. An approver who isn't in the staff list is shown by id.
  const facts = [
    formatTime(occurredAt, branch),
    kind === "PETTY_CASH" ? "petty cash" : "expense",
    account,
    approval ? `approved by ${approver ?? approval.approvedBy}` : "not approved",
  ];
  return html`<tr><td>${note}<small>${facts.filter(Boolean).join(" · ")}</small><small><code>${clientExpenseId}</code></small><td>${photoUrl ? html`<a href="${photoUrl}"><img class="slip" src="${photoUrl}" alt="Photo of ${note}"></a>` : ""}<td>${formatMoney(amount, branch)}</tr>`;
}

/** Draws the stock counts, newest first. */
export function drawStockCounts({ branches, floor }: Merchant): Html {
  const counts = [...floor.stockCounts].reverse().map((count) => drawCount(count, branches));
  return counts.length ? html`${counts}` : html`<p class="none">None yet.</p>`;
}

function drawCount({ terminalId, startedAt, note, items }: DemoStockCount, branches: Branch[]) {
  const branch = branchOf(terminalId, branches);
  // Compares with null, so that an item counted as 0 stays in the list.
  const counted = items.filter(({ countedQty }) => countedQty !== null);
  // Unlike an expense, a count from an unknown terminal is still drawn, with only its note as
  // heading.
  const heading = [branch && formatTime(startedAt, branch), branch?.name, note].filter(Boolean);
  return html`<article aria-label="Stock count">
  <h3>${heading.join(" · ")}</h3>
  <p>${counted.length} of ${items.length} counted</p>
  <table>
    ${counted.map(({ name, snapshotQty, countedQty }) => html`<tr><td>${name}<td>${snapshotQty} → ${countedQty ?? ""}</tr>`)}
  </table>
</article>`;
}

/**
 * Matches a terminal by its id only, not by its code.
 */
const branchOf = (terminalId: string, branches: Branch[]) =>
  branches.find(({ terminals }) => terminals.some(({ id }) => id === terminalId));

export const EXPENSES_STYLE = `
  .slip { width: 48px; height: 48px; object-fit: cover; border-radius: 8px }`;

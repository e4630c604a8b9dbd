/*
 * Builds the demo page as HTML from the merchant's current data each time it is requested, and
 * keeps no state of its own. One entry point picks between the page and a menu picture. The page
 * has a header, whose buttons carry the address and JSON body of a POST request in data
 * attributes, and a main part, which joins sections drawn here with sections from the other views.
 * Money and times are formatted for a branch, so the drawing functions first look up the branch
 * that a record belongs to.
 */
import type { Branch } from "./branches";
import { expectedCash } from "./cashRegister";
import { drawExpenses, drawStockCounts, EXPENSES_STYLE } from "./expensesView";
import { FAULTS, type Faults } from "./faults";
import { formatMoney, formatTime } from "./format";
import { drawGuestOrders } from "./guestOrders";
import { type Html, html } from "./html";
import type { ApiRequest, Reply } from "./http";
import { drawMembers, MEMBERS_STYLE } from "./membersView";
import { drawMenuPicture } from "./menu/pictures";
import type { Merchant, ReceivedRequest } from "./merchant";
import type { DemoOrder } from "./orders";
import { buildLivePage } from "./pageFrame";
import { isPaymentRequirementOn, PAYMENT_REQUIREMENTS } from "./paymentRequirements";
import { refundedOf } from "./refunds";
import { matchPath } from "./route";
import { drawSale } from "./salesView";
import { drawTables, TABLES_STYLE } from "./tablesView";
import { drawStaff, drawTerminals } from "./terminalsView";

/**
 * Answers requests for the demo page, which shows what tills have sent, and for the menu's
 * pictures. Returns undefined for any other request.
 */
export function serveDemoPage(
  { method, path }: ApiRequest,
  merchant: Merchant,
  faults: Faults,
): Reply | undefined {
  if (method !== "GET") return undefined;
  if (path === "demo") return drawPage(merchant, faults);
  // For a path that isn't a picture's, `picture` is undefined. No item's id equals that, so the
  // result is undefined, just as for an unknown item. Ids are compared as text, so "07" doesn't
  // find item 7.
  const picture = matchPath("demo/pictures/{id}.svg", path);
  const item = merchant.catalogue.items.find(({ id }) => String(id) === picture?.id);
  return item && { status: 200, type: "image/svg+xml", body: drawMenuPicture(item) };
}

/**
 * Limits the list of sales and the list of messages separately. The totals above them still count
 * everything.
 */
const MAX_SHOWN = 200;

function drawPage(merchant: Merchant, faults: Faults): Reply {
  const { name, branches, orders, received } = merchant;
  // Keeps only the tills' own sales, so online orders count neither in the sales list nor in the
  // branch totals. `filter` returns a new array, so `reverse` leaves the merchant's orders in
  // their stored order.
  const sales = orders.filter(({ source }) => source === "POS").reverse();
  // The fault buttons show the current fault as pressed. A requirement button sends the opposite
  // of the state that was drawn, as a fixed value: if the requirement is on, it sends `isOn:
  // false`. Pressing it twice before the page is redrawn therefore sends the same request twice.
  const header = html`
  <h1>${name}</h1>
  <p>What the tills have sent. <a href="/">Open the app</a> · <a href="/demo/printer">Printers</a></p>
  <nav aria-label="How this server answers">
    <span>This server</span>
    ${Object.entries(FAULTS).map(
      ([faultName, { label }]) =>
        html`<button id="${faultName}" data-post="/demo/trouble" data-body="${JSON.stringify({ name: faultName })}" aria-pressed="${String(faultName === faults.getTrouble())}">${label}</button>`,
    )}
  </nav>
  <nav aria-label="What each payment needs">
    <span>Each payment needs</span>
    ${Object.entries(PAYMENT_REQUIREMENTS).map(([requirement, each]) => {
      const isOn = isPaymentRequirementOn(each, merchant);
      return html`<button id="${requirement}" data-post="/demo/demand" data-body="${JSON.stringify({ name: requirement, isOn: !isOn })}" aria-pressed="${String(isOn)}">${each.label}</button>`;
    })}
  </nav>
  <nav aria-label="A guest orders online">
    <span>A guest orders online in</span>
    ${branches.map(
      ({ id, name: branchName }) =>
        html`<button id="guest-${id}" data-post="/demo/guest-order" data-body="${JSON.stringify({ branchId: id })}">${branchName}</button>`,
    )}
  </nav>`;
  // Sales are already reversed, so the first 200 are the latest. Messages are still in order of
  // arrival, so the last 200 are taken and then reversed: of 250 messages, numbers 250 down to 51
  // are shown. `slice` copies the list first, so the merchant's own list keeps its order.
  const main = html`
  <section aria-label="Totals">
    ${branches.map((branch) => drawTotal(branch, sales))}
    <div class="total"><b>${received.length}</b> messages accepted</div>
  </section>
  <h2>Terminals</h2>
  ${drawTerminals(merchant)}
  <h2>Staff</h2>
  ${drawStaff(merchant)}
  <h2>Online orders</h2>
  ${drawGuestOrders(merchant)}
  <h2>Tables</h2>
  ${drawTables(merchant)}
  <h2>Cash drawers</h2>
  ${drawDrawers(merchant)}
  <h2>Expenses and petty cash</h2>
  ${drawExpenses(merchant)}
  <h2>Stock counts</h2>
  ${drawStockCounts(merchant)}
  <h2>Members' deposits</h2>
  ${drawMembers(merchant)}
  <h2>Sales</h2>
  ${sales.length ? sales.slice(0, MAX_SHOWN).map((order) => drawSale(order, merchant)) : html`<p class="none">None yet. Sell something, then push it from the sync screen.</p>`}
  <h2>Everything, as it came</h2>
  ${
    received.length
      ? received
          .slice(-MAX_SHOWN)
          .reverse()
          .map((each) => drawReceived(each, merchant))
      : html`<p class="none">Nothing yet.</p>`
  }`;
  return buildLivePage({ title: `${name}: what the tills have sent`, style: STYLE, header, main });
}

function drawTotal(branch: Branch, sales: DemoOrder[]): Html {
  // Only sales whose status is PAID count, both in the sum and in the number of sales. A sale with
  // any other status adds nothing, and its refunds aren't subtracted either.
  const paid = sales.filter(
    ({ branchId, paymentStatus }) => branchId === branch.id && paymentStatus === "PAID",
  );
  // A paid sale of 100 with 30 refunded adds 70, and still counts as one paid sale.
  const total = paid.reduce((sum, order) => sum + order.total - refundedOf(order), 0);
  return html`<div class="total"><b>${formatMoney(total, branch)}</b> ${branch.name}, ${paid.length} paid</div>`;
}

/** Draws the cash drawers, newest first. An open drawer has no count yet. */
function drawDrawers(merchant: Merchant): Html {
  const { branches, cashRegister } = merchant;
  // Copies the sessions before reversing them, because `reverse` changes an array in place and
  // would flip the merchant's list at each drawing.
  const rows = [...cashRegister.sessions].reverse().map((session) => {
    const branch = branches.find(({ id }) => id === session.branchId);
    // Without a branch, the amounts can't be formatted, so the session leaves an empty row. It
    // still counts in `rows.length`, so the text for an empty list isn't shown then.
    if (!branch) return html``;
    const { id, openingCash, actualCash, status, terminalId, approvedBy } = session;
    const terminal = branch.terminals.find((each) => each.id === terminalId);
    // Worked out again at each drawing from the session and the merchant's data, for open drawers
    // too.
    const expected = expectedCash(session, merchant);
    // Below 0 if the drawer holds less than expected: 480 counted against 500 expected gives -20.
    // The test is for undefined, so a drawer counted as 0 still gets a difference.
    const difference = actualCash === undefined ? undefined : actualCash - expected;
    return html`<tr><td>${id}<small>${terminal?.code ?? ""}</small><td>${formatMoney(openingCash, branch)}<td>${formatMoney(expected, branch)}<td>${actualCash === undefined ? "–" : formatMoney(actualCash, branch)}<td>${difference === undefined ? "–" : formatMoney(difference, branch)}<td><mark class="${status}">${DRAWER_STATES[status]}</mark>${approvedBy ? html`<small>${approvedBy}</small>` : ""}</tr>`;
  });
  if (rows.length === 0) return html`<p class="none">None yet. Open a shift on a till.</p>`;
  return html`<article class="wide"><table class="drawers">
    <tr><th>Drawer<th>Float<th>Expected<th>Counted<th>Difference<th>State</tr>
    ${rows}
  </table></article>`;
}

/**
 * The keys are the session's status values. The same values serve as CSS classes of the mark, so a
 * new status needs a label here and, for a colour of its own, a rule in `STYLE`.
 */
const DRAWER_STATES = {
  OPEN: "Open",
  PENDING_REVIEW: "Awaits a manager",
  CLOSED: "Closed",
} as const;

function drawReceived(
  { at, method, path, terminalCode, branchId, key, body }: ReceivedRequest,
  { branches }: Merchant,
): Html {
  const branch = branches.find(({ id }) => id === branchId);
  // `JSON.stringify` calls the function for each property at every depth, so a `pin` inside a
  // nested object or a list is masked too. Only the text on the page changes; the stored message
  // keeps its value.
  const shown = JSON.stringify(body, (name, value) => (name === "pin" ? "••••" : value), 2);
  // The time is shown for the message's branch. If no branch matches, it appears as it was stored.
  return html`<details>
  <summary><time>${branch ? formatTime(at, branch) : at}</time> <b>${method} ${path}</b> <span>${terminalCode}</span> <code>${key}</code></summary>
  <pre>${shown}</pre>
</details>`;
}

/**
 * Joins the styles of the other views with the page's own. Rules such as `.wide` and `article`
 * also shape the markup of those views. The plain `mark` rule colours each status that has no rule
 * of its own, such as PENDING_REVIEW.
 */
const STYLE = `${TABLES_STYLE}${MEMBERS_STYLE}${EXPENSES_STYLE}
  h3 { margin: 0; font-size: 15px; overflow-wrap: anywhere }
  nav { display: flex; flex-wrap: wrap; gap: 8px; align-items: center; margin: 16px 0; color: var(--soft) }
  button { min-height: 40px; padding: 6px 14px; border: 1px solid var(--line); border-radius: 20px; background: var(--paper) }
  button[aria-pressed=true] { background: var(--accent); border-color: var(--accent); color: var(--paper) }
  section { display: grid; grid-template-columns: repeat(auto-fit, minmax(220px, 1fr)); gap: 12px }
  .total, article, details { padding: 14px 16px; border: 1px solid var(--line); border-radius: 12px; background: var(--paper) }
  .total { color: var(--soft) } .total b { display: block; font-size: 22px; color: var(--ink); font-variant-numeric: tabular-nums }
  article, details { margin-bottom: 10px }
  table { width: 100%; margin-top: 8px; border-collapse: collapse; font-variant-numeric: tabular-nums }
  td { padding: 3px 0; vertical-align: top } td + td { text-align: right; white-space: nowrap; padding-left: 16px }
  .sum td { border-top: 1px solid var(--line); font-weight: 600 } small { display: block; color: var(--soft) } td small { overflow-wrap: anywhere }
  mark { padding: 2px 8px; border-radius: 10px; font-size: 12px; font-weight: 600; background: #f5dfb8; color: #5b3d05 }
  mark.PAID { background: #cfe8d2; color: #14491d } mark.VOIDED, mark.REFUNDED { background: #f3cfd0; color: #6b1519 }
  .wide { overflow-x: auto } .drawers th { padding: 3px 0 3px 16px; text-align: right; font-weight: 500; color: var(--soft) } .drawers th:first-child { padding-left: 0; text-align: left }
  mark.CLOSED { background: #cfe8d2; color: #14491d } mark.OPEN { background: #d5e2f7; color: #123a75 }
  summary { cursor: pointer; overflow-wrap: anywhere } summary span, summary time, code { color: var(--soft) } code { font-size: 12px }
  pre { margin: 10px 0 0; overflow-x: auto; font-size: 13px }`;

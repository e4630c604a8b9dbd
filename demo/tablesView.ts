import type { Branch } from "./branches";
import { type DemoTable, tableStatusOf } from "./floor";
import { type Html, html } from "./html";
import type { Merchant } from "./merchant";

/** Draws the tables of each branch, in the state that all tills should show. */
export function drawTables({ branches, floor, reservations }: Merchant): Html[] {
  return branches.map((branch) => {
    const tables = floor.tables.filter(({ branchId }) => branchId === branch.id);
    return html`<article aria-label="Tables of ${branch.name}">
  <h3>${branch.name}</h3>
  <ul class="tables">
    ${tables.map((table) => {
      const status = tableStatusOf(table, reservations);
      return html`<li class="${status}"><b>${table.tableNumber}</b> ${status}<small>${describeLastChange(table, branch)}</small>`;
    })}
  </ul>
</article>`;
  });
}

/**
 * When guests last took the table or left it, and how many minutes ago that was. Empty if neither
 * has happened yet.
 */
function describeLastChange({ statusSince }: DemoTable, { timezone }: Branch): string {
  if (!statusSince) return "";
  const minutes = Math.floor((Date.now() - Date.parse(statusSince)) / 60_000);
  const time = new Intl.DateTimeFormat("en-GB", { timeZone: timezone, timeStyle: "short" });
  return `${time.format(new Date(statusSince))}, ${minutes} min`;
}

export const TABLES_STYLE = `
  .tables { display: grid; grid-template-columns: repeat(auto-fill, minmax(128px, 1fr)); gap: 8px; margin: 10px 0 0; padding: 0; list-style: none }
  .tables li { min-height: 64px; padding: 8px 12px; border-radius: 10px; background: #cfe8d2; color: #14491d }
  .tables li.occupied { background: #f3cfd0; color: #6b1519 } .tables li.reserved { background: #f5dfb8; color: #5b3d05 }
  .tables b { font-size: 17px } .tables small { color: inherit }`;

/*
 * Draws a table of members and their deposit balances for each branch, with the latest deposit
 * changes that tills have sent. The changes come from the merchant's received requests, the
 * balances from its customers. The order in which members enter the map and then the set is the
 * order of the rows.
 */
import { readText, readWhole } from "../src/base/reading";
import type { Branch } from "./branches";
import { type DemoCustomer, findMember, localMemberKeyOf } from "./customers";
import { formatMoney, formatTime } from "./format";
import { type Html, html } from "./html";
import type { Merchant, ReceivedRequest } from "./merchant";

/** The addresses to which tills send changes of members' deposits. */
const DEPOSIT_PATHS = ["member-deposit-withdrawal/topup", "erp/member/deposit"];

const MOVEMENTS_SHOWN = 5;

/**
 * Draws the members' deposits for each branch. Members whose deposit has changed most recently come
 * first.
 */
export function drawMembers({ branches, customers, received }: Merchant): Html[] {
  const movements = new Map<DemoCustomer, ReceivedRequest[]>();
  // Requests are stored oldest first. Reading them backwards puts the member with the latest
  // change first, and each member's newest change at the start of the list.
  for (const each of [...received].reverse()) {
    if (!DEPOSIT_PATHS.includes(each.path)) continue;
    const member = findMember(customers, readText(each.body.memberId).trim());
    if (member) movements.set(member, [...(movements.get(member) ?? []), each]);
  }
  // A set keeps the first position of a duplicate. So a member with both a change and a balance
  // stays among the recent ones.
  const shown = new Set([
    ...movements.keys(),
    ...customers.filter(({ depositBalance }) => depositBalance !== 0),
  ]);
  return branches.map((branch) => {
    const members = [...shown].filter(({ branchId }) => branchId === branch.id);
    return html`<article class="wide members" aria-label="Members of ${branch.name}">
  <h3>${branch.name}</h3>
  <table>
    ${members.map((member) => {
      const last = (movements.get(member) ?? []).slice(0, MOVEMENTS_SHOWN);
      return html`<tr><td>${member.name || "Not registered yet"} · ${readText(localMemberKeyOf(member))}${last.map((each) => drawMovement(each, branch))}<td>${formatMoney(member.depositBalance, branch)}</tr>`;
    })}
  </table>
</article>`;
  });
}

function drawMovement({ at, terminalCode, body, key }: ReceivedRequest, branch: Branch): Html {
  const amount = readWhole(body.amount ?? body.nominal);
  // Only "withdraw" gets a minus. Any other type, or none, counts as a top-up.
  const sign = body.type === "withdraw" ? "−" : "+";
  return html`<small>${formatTime(at, branch)} · ${terminalCode} · ${sign}${formatMoney(amount, branch)} · <code>${key}</code></small>`;
}

export const MEMBERS_STYLE = `
  .members { max-height: 360px; overflow-y: auto }`;

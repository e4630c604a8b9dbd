/*
 * Draws the merchant's terminals, one table for each branch, and its staff with their sign-in
 * details. A terminal's row joins data from three places: the terminal itself, the other terminals
 * of its branch for the pairing, and the merchant's sessions and staff for the current user.
 */
import type { TerminalTag } from "../src/session/device/terminalTag";
import type { Branch, Terminal } from "./branches";
import { type Html, html } from "./html";
import type { Merchant } from "./merchant";

const KINDS: Readonly<Record<TerminalTag, string>> = {
  full_access: "Till with a kitchen",
  kasir: "Till",
  dapur: "Kitchen",
  view_pelanggan: "Customer display",
  view_queue: "Queue board",
};

/** Draws all terminals with their kind, their PIN and their current user. */
export function drawTerminals(merchant: Merchant): Html[] {
  // A terminal whose PIN is empty gets a dash in its place.
  return merchant.branches.map(
    (branch) => html`<article class="wide" aria-label="Terminals of ${branch.name}">
  <h3>${branch.name}</h3>
  <table>
    ${branch.terminals.map(
      (terminal) =>
        html`<tr><td>${terminal.code}<small>${terminal.name}</small><td>${describeKind(terminal, branch)}<td>PIN ${terminal.pin || "–"}<td>${describeUser(terminal, merchant)}</tr>`,
    )}
  </table>
</article>`,
  );
}

/**
 * Draws the staff with what they need to sign in. For some approvals, a till also asks for their
 * number.
 */
export function drawStaff({ staff }: Merchant): Html {
  return html`<article class="wide" aria-label="Staff">
  <table>
    ${staff.map(
      ({ id, name, role, username, password, pin, branchIds }) =>
        html`<tr><td>${name}<small>${role}, ${branchIds.join(" and ")}</small><td>No. ${id}<td>${username}, ${password}<td>PIN ${pin}</tr>`,
    )}
  </table>
</article>`;
}

function describeKind({ tag, pairedKasirId }: Terminal, { terminals }: Branch): Html {
  // Only terminals of the same branch are searched, so a pairing with one elsewhere isn't shown.
  const till = terminals.find(({ id }) => id === pairedKasirId);
  return html`${KINDS[tag]}${till ? html`<small>of ${till.code}</small>` : ""}`;
}

function describeUser({ id, deviceId }: Terminal, { sessions, staff }: Merchant): string {
  // Ended sessions stay in the list, so they must be skipped. New ones are appended, so searching
  // from the end finds the latest active one.
  const session = sessions.findLast((each) => !each.endedAt && each.terminalId === id);
  const user = staff.find((each) => each.id === session?.userId);
  if (user) return user.name;
  // Ending a session doesn't clear the terminal's device, so a terminal can be bound while nobody
  // is signed in.
  return deviceId ? "A device, nobody signed in" : "Free";
}

import { getTerminal } from "../../session/binding";
import type { ShownOrder } from "./customerView";

/**
 * The link in the display's payment code. It names the order and the amount due. This app doesn't
 * read the link itself.
 */
export function payLinkOf({
  clientId,
  ticket,
  due,
}: Pick<ShownOrder, "clientId" | "ticket" | "due">): string {
  const { branchId, terminalCode } = getTerminal();
  const client = encodeURIComponent(clientId || ticket);
  const terminal = `branch=${encodeURIComponent(branchId)}&term=${encodeURIComponent(terminalCode)}`;
  return `tamboru://pay?client=${client}&${terminal}&total=${due}`;
}

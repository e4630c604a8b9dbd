import { getTerminal } from "../../session/binding";
import type { ShownOrder } from "./customerView";

/** The link with which guests pay the order that the display shows. */
export function payLinkOf({
  clientId,
  ticket,
  due,
}: Pick<ShownOrder, "clientId" | "ticket" | "due">): string {
  const { branchId, terminalCode } = getTerminal();
  const client = encodeURIComponent(clientId || ticket);
  const place = `branch=${encodeURIComponent(branchId)}&term=${encodeURIComponent(terminalCode)}`;
  return `tamboru://pay?client=${client}&${place}&total=${due}`;
}

import { getTerminal } from "../../session/binding";
import type { ShownOrder } from "./customerView";

/** By which a guest pays the order that the display shows. */
export function payLinkOf({
  clientId,
  ticket,
  total,
}: Pick<ShownOrder, "clientId" | "ticket" | "total">): string {
  const { branchId, terminalCode } = getTerminal();
  const client = encodeURIComponent(clientId || ticket);
  const place = `branch=${encodeURIComponent(branchId)}&term=${encodeURIComponent(terminalCode)}`;
  return `tamboru://pay?client=${client}&${place}&total=${total}`;
}

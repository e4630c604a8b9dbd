import type { Branch } from "../merchant";
import { ok, type Route, refuse } from "../route";

export const branchRoutes: Route[] = [
  {
    method: "GET",
    path: "api/v1/branches",
    handle: (_request, merchant) => ok(merchant.branches.map(({ id, name }) => ({ id, name }))),
  },
  {
    method: "GET",
    path: "api/v1/branches/{id}/terminals",
    handle({ params }, merchant) {
      const branch = merchant.branches.find(({ id }) => id === params.id);
      if (!branch) return refuse(404, "BRANCH_NOT_FOUND", "Cabang tidak ditemukan.");
      return ok({ branchId: branch.id, terminals: listTerminals(branch) });
    },
  },
];

/** What anyone may see of a branch's terminals: never their PINs. */
function listTerminals({ terminals }: Branch) {
  return terminals.map(({ id, code, name, tag, pin, pairedKasirId }) => ({
    terminalId: id,
    terminalCode: code,
    name,
    tag,
    pinSet: pin !== "",
    pairedKasirId: pairedKasirId ?? null,
    pairedViewId: terminals.find((other) => other.pairedKasirId === id)?.id ?? null,
    verified: true,
  }));
}

/*
 * Lists the merchant's branches by id and name, and the terminals of one branch.
 */
import { ok, type Route, refuse } from "../route";
import { describeTerminal } from "../terminals";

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
      // describeTerminal takes a terminal together with its branch, so the branch found above is
      // paired with each of its terminals.
      const terminals = branch.terminals.map((terminal) => describeTerminal({ branch, terminal }));
      return ok({ branchId: branch.id, terminals });
    },
  },
];

import { ok, type Route, refuse } from "../route";

export const profileRoutes: Route[] = [
  {
    method: "GET",
    path: "api/merchant/profile",
    handle({ query }, { name, type, branches }) {
      // A device that is bound to a branch sends the branch's id, and gets its currency and time
      // zone.
      const branch = query.branchId
        ? branches.find(({ id }) => id === query.branchId)
        : branches[0];
      if (!branch) return refuse(404, "BRANCH_NOT_FOUND", "Cabang tidak ditemukan.");
      const { currency, timezone } = branch;
      return ok({ name, merchantType: type, currency, timezone, tipEnabled: true });
    },
  },
];

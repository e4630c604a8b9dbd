import type { Route } from "../route";

export const workforceRoutes: Route[] = [];

import type { Route } from "../route";

export const orderRoutes: Route[] = [];

import type { Route } from "../route";

export const olderRoutes: Route[] = [];

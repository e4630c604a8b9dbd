import type { Route } from "../route";

export const terminalRoutes: Route[] = [];

import type { Route } from "../route";
import { bindingRoutes } from "./binding";
import { floorRoutes } from "./floor";
import { staffPinRoutes } from "./staffPins";
import { terminalSetupRoutes } from "./terminalSetup";

export const terminalRoutes: Route[] = [
  ...bindingRoutes,
  ...terminalSetupRoutes,
  ...staffPinRoutes,
  ...floorRoutes,
];

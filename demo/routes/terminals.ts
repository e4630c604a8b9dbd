import type { Route } from "../route";
import { bindingRoutes } from "./binding";
import { staffPinRoutes } from "./staffPins";
import { terminalOperationRoutes } from "./terminalOperations";
import { terminalSetupRoutes } from "./terminalSetup";

export const terminalRoutes: Route[] = [
  ...bindingRoutes,
  ...terminalSetupRoutes,
  ...staffPinRoutes,
  ...terminalOperationRoutes,
];

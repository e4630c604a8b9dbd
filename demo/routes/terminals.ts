/*
 * Joins the routes of four modules into one list: binding first, then setup, staff PINs and till
 * operations.
 */
import type { Route } from "../route";
import { bindingRoutes } from "./binding";
import { staffPinRoutes } from "./staffPins";
import { terminalSetupRoutes } from "./terminalSetup";
import { tillOperationRoutes } from "./tillOperations";

export const terminalRoutes: Route[] = [
  ...bindingRoutes,
  ...terminalSetupRoutes,
  ...staffPinRoutes,
  ...tillOperationRoutes,
];

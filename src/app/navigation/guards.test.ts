import { hasLeftAllowedScreens, mustReturnToStart, type OpenRoutes } from "./guards";
import { startRouteFor } from "./startRoute";

const createOpenRoutes = (...names: string[]): OpenRoutes => ({ names, current: names.at(-1) });

test.each([
  ["kasir", false, "Dashboard"],
  ["kasir", true, "Shift"],
  ["dapur", false, "Kitchen"],
  ["dapur", true, "Shift"],
  ["view_pelanggan", true, "CustomerDisplay"],
  ["view_queue", true, "QueueView"],
])("the first screen of role %s (shift closed: %s) is %s", (role, shiftClosed, route) => {
  expect(startRouteFor(role, shiftClosed)).toBe(route);
});

test.each([
  // Columns: the role, the start route, the open routes, whether the device must return to the
  // start after a change of role or shift, and whether it must after a navigation.
  ["kasir", "Dashboard", createOpenRoutes("Login"), true, false],
  ["dapur", "Kitchen", createOpenRoutes("Kitchen", "Login"), true, false],
  ["kasir", "Dashboard", createOpenRoutes("Dashboard", "Login"), false, false],
  ["kasir", "Dashboard", createOpenRoutes("Dashboard", "Settings"), false, false],
  [
    "view_pelanggan",
    "CustomerDisplay",
    createOpenRoutes("CustomerDisplay", "Settings"),
    true,
    true,
  ],
  ["view_pelanggan", "CustomerDisplay", createOpenRoutes("CustomerDisplay"), false, false],
  ["view_pelanggan", "CustomerDisplay", createOpenRoutes("Login"), false, false],
])(
  "whether the device must return to its start: %s at %s, open: %j",
  (role, start, routes, restarts, returns) => {
    expect(mustReturnToStart(routes, role, start)).toBe(restarts);
    expect(hasLeftAllowedScreens(routes, role, start)).toBe(returns);
  },
);

import { allowedRoutesFor } from "../../session/device/terminalTag";

/**
 * The names of the open routes, from the bottom of the stack to its top. `current`: the route that
 * is shown.
 */
export type OpenRoutes = { names: readonly string[]; current: string | undefined };

/** Reads the open routes from a navigation state. Returns null if the state isn't complete yet. */
export function openRoutesOf(
  state: { index?: number; routes?: readonly { name: string }[] } | undefined,
): OpenRoutes | null {
  if (!Array.isArray(state?.routes) || typeof state.index !== "number") return null;
  const names = state.routes.map((route: { name: string }) => route.name);
  return { names, current: names[state.index] };
}

/**
 * Whether a signed-in device must return to its start screen. Call it when its role or shift has
 * changed.
 */
export function mustReturnToStart(
  openRoutes: OpenRoutes,
  role: string,
  startRoute: string,
): boolean {
  if (showsForbiddenRoute(openRoutes, role)) return openRoutes.names.includes(startRoute);
  // Signed-in users may open the sign-in screen only from the dashboard or the shift screen.
  const [bottom] = openRoutes.names;
  return openRoutes.current === "Login" && bottom !== "Dashboard" && bottom !== "Shift";
}

/**
 * Whether a device that may show only certain screens, such as a customer display, shows another
 * screen above its start screen. Call it after each navigation.
 */
export function hasLeftAllowedScreens(
  openRoutes: OpenRoutes,
  role: string,
  startRoute: string,
): boolean {
  return openRoutes.names.includes(startRoute) && showsForbiddenRoute(openRoutes, role);
}

function showsForbiddenRoute({ current }: OpenRoutes, role: string): boolean {
  const allowed = allowedRoutesFor(role);
  return allowed !== null && current !== undefined && !allowed.has(current);
}

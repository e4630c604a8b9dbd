import { allowedRoutesFor } from "../../session/device/terminalTag";

/** The names of the open routes from the bottom up, and the one that is shown. */
export type OpenRoutes = { names: readonly string[]; current: string | undefined };

/** The open routes of a navigation state; null for a state that isn't complete yet. */
export function openRoutesOf(
  state: { index?: number; routes?: readonly { name: string }[] } | undefined,
): OpenRoutes | null {
  if (!Array.isArray(state?.routes) || typeof state.index !== "number") return null;
  const names = state.routes.map((route: { name: string }) => route.name);
  return { names, current: names[state.index] };
}

/** Whether a signed-in stack has to go back to its start, as seen after a change of role or shift. */
export function mustRestart(open: OpenRoutes, role: string, startRoute: string): boolean {
  if (showsForbiddenRoute(open, role)) return open.names.includes(startRoute);
  // The sign-in screen is at its place above these two only.
  const [bottom] = open.names;
  return open.current === "Login" && bottom !== "Dashboard" && bottom !== "Shift";
}

/** The same question after each move: only for devices that are bound to a single screen. */
export function leftItsOnlyScreen(open: OpenRoutes, role: string, startRoute: string): boolean {
  return open.names.includes(startRoute) && showsForbiddenRoute(open, role);
}

function showsForbiddenRoute({ current }: OpenRoutes, role: string): boolean {
  const allowed = allowedRoutesFor(role);
  return allowed !== null && current !== undefined && !allowed.has(current);
}

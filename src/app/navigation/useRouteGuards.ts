import { useCallback, useEffect } from "react";
import { logIfItFails } from "../../base/failures";
import { navigationRef, openRoute, type RouteName } from "../../screens/navigation";
import { peekPostLoginRoute, takePostLoginRoute } from "../../session/postLoginRoute";
import { hasLeftAllowedScreens, mustReturnToStart, type OpenRoutes, openRoutesOf } from "./guards";
import { SIGNED_OUT_ROUTES } from "./routes";

const OPEN_POST_LOGIN_ROUTE_MS = 120;
const CHECK_ROUTES_MS = 150;
const CHECK_AFTER_NAVIGATION_MS = 60;

/**
 * Leaves screens that the device may not show, and opens its start screen instead, or "Intro" if
 * nobody is signed in. Checks this when the role, the shift or the sign-in changes. Returns a
 * function that checks it for a signed-in user: call it after each navigation. After a sign-in,
 * also opens the screen that `setPostLoginRoute` has set, if any.
 */
export function useRouteGuards(guarded: {
  loggedIn: boolean;
  role: string;
  startRoute: RouteName;
  stackKey: string;
}): () => void {
  const { loggedIn, role, startRoute, stackKey } = guarded;

  useEffect(() => {
    const route = loggedIn ? takePostLoginRoute() : null;
    if (route === null) return;
    const timer = setTimeout(() => openRoute(route), OPEN_POST_LOGIN_ROUTE_MS);
    return () => clearTimeout(timer);
  }, [loggedIn]);

  // `stackKey` changes with the role, the shift state and the binding. Each change builds a new
  // stack.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a rebuilt stack is checked anew
  useEffect(() => {
    if (loggedIn && peekPostLoginRoute() !== null) return;
    const timer = setTimeout(() => {
      if (!loggedIn) resetStackIf(showsSignedInRoute, "Intro");
      else
        resetStackIf((openRoutes) => mustReturnToStart(openRoutes, role, startRoute), startRoute);
    }, CHECK_ROUTES_MS);
    return () => clearTimeout(timer);
  }, [loggedIn, role, startRoute, stackKey]);

  return useCallback(() => {
    if (!loggedIn) return;
    setTimeout(
      () =>
        resetStackIf(
          (openRoutes) => hasLeftAllowedScreens(openRoutes, role, startRoute),
          startRoute,
        ),
      CHECK_AFTER_NAVIGATION_MS,
    );
  }, [loggedIn, role, startRoute]);
}

function resetStackIf(isWrong: (openRoutes: OpenRoutes) => boolean, route: RouteName): void {
  logIfItFails("leave a screen", () => {
    if (!navigationRef.isReady()) return;
    const openRoutes = openRoutesOf(navigationRef.getRootState());
    if (openRoutes && isWrong(openRoutes))
      navigationRef.reset({ index: 0, routes: [{ name: route }] });
  });
}

/** Whether a signed-out device shows a screen that needs a signed-in user. */
function showsSignedInRoute({ current }: OpenRoutes): boolean {
  return current !== undefined && !SIGNED_OUT_ROUTES.some(({ name }) => name === current);
}

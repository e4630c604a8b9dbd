/**
 * A screen that is opened once after a sign-in. It isn't stored, so it is forgotten when the app
 * ends.
 */
type PostLoginRoute = "Shift";

let pending: PostLoginRoute | null = null;

export function setPostLoginRoute(route: PostLoginRoute): void {
  pending = route;
}

export function peekPostLoginRoute(): PostLoginRoute | null {
  return pending;
}

export function takePostLoginRoute(): PostLoginRoute | null {
  const route = pending;
  pending = null;
  return route;
}

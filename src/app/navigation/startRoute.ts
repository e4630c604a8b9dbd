import type { RouteName } from "../../screens/navigation";
import { FULL_FEATURE_TAGS, homeRouteFor, normalizeTag } from "../../session/device/terminalTag";

/** Where a signed-in device begins: with a shift to open, or at the home of its role. */
export function startRouteFor(role: string, shiftClosed: boolean): RouteName {
  const tag = normalizeTag(role);
  const mayOpenShifts = tag !== null && FULL_FEATURE_TAGS.includes(tag);
  return mayOpenShifts && shiftClosed ? "Shift" : homeRouteFor(role);
}

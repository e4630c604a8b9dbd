import type { RouteName } from "../../screens/navigation";
import { FULL_FEATURE_TAGS, homeRouteFor, normalizeTag } from "../../session/device/terminalTag";

/**
 * Returns the first screen of a signed-in device: the home screen of its role, or the shift screen
 * if a shift must be opened first. Customer displays and queue boards always begin with their home
 * screen.
 */
export function startRouteFor(role: string, shiftClosed: boolean): RouteName {
  const tag = normalizeTag(role);
  const canOpenShifts = tag !== null && FULL_FEATURE_TAGS.includes(tag);
  return canOpenShifts && shiftClosed ? "Shift" : homeRouteFor(role);
}

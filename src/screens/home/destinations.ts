import type { TextKey } from "../../base/i18n/lookup";
import { getBinding } from "../../session/binding";
import { allowedRoutesFor, homeRouteFor, normalizeTag } from "../../session/device/terminalTag";
import {
  Armchair,
  ChartColumn,
  ChefHat,
  Clock,
  History,
  type Icon,
  LayoutDashboard,
  NotebookPen,
  ReceiptText,
  Settings,
  ShoppingBag,
  ShoppingCart,
  Tablet,
  Users,
  Wallet,
} from "../../ui/icons";
import type { RouteWithoutParams } from "../navigation";

/** A screen in the drawer menu. */
export type Destination = {
  route: RouteWithoutParams;
  titleKey: TextKey;
  detailKey: TextKey;
  icon: Icon;
};

const makeDestination = (
  route: RouteWithoutParams,
  titleKey: TextKey,
  detailKey: TextKey,
  icon: Icon,
): Destination => ({
  route,
  titleKey,
  detailKey,
  icon,
});

const DESTINATIONS: readonly Destination[] = [
  makeDestination("Dashboard", "nav_dashboard", "nav_dashboard_sub", LayoutDashboard),
  makeDestination("Cashier", "nav_order", "nav_cashier", ShoppingCart),
  makeDestination("Tables", "nav_tables", "nav_layout_sub", Armchair),
  makeDestination("Shift", "nav_shift", "nav_shift_sub", Clock),
  makeDestination("History", "nav_history", "nav_history_sub", History),
  makeDestination("Recap", "nav_recap", "nav_recap_sub", ChartColumn),
  makeDestination("QelOrder", "nav_qel", "nav_online_orders", ShoppingBag),
  makeDestination("Kitchen", "nav_kitchen", "nav_kitchen_sub", ChefHat),
  makeDestination("MenuManagement", "nav_menu_mgmt", "nav_menu_mgmt_sub", NotebookPen),
  makeDestination("Member", "nav_member", "nav_member_sub", Users),
  makeDestination("Expense", "nav_expense", "nav_expense_sub", ReceiptText),
  makeDestination("PettyCash", "nav_petty", "nav_petty_sub", Wallet),
  makeDestination("Settings", "nav_settings", "nav_settings_sub", Settings),
];

/** The screens of devices that are only displays. Such a device can open only its own one. */
const DISPLAYS: readonly Destination[] = [
  makeDestination("QueueView", "queue_title", "queue_branch", Users),
  makeDestination("CustomerDisplay", "nav_display", "nav_display_sub", Tablet),
];

/**
 * Returns the screens that the drawer menu lists on this terminal. They depend on the tag of the
 * terminal's binding, which says what the terminal is for. Without a binding, they depend on
 * `role`.
 */
export function destinationsFor(role: string): readonly Destination[] {
  const tag = normalizeTag(getBinding()?.tag) ?? normalizeTag(role);
  const allowed = tag ? allowedRoutesFor(tag) : null;
  if (!allowed) return DESTINATIONS;
  const display = DISPLAYS.find(({ route }) => allowed.has(route));
  return display ? [display] : DESTINATIONS.filter(({ route }) => allowed.has(route));
}

/**
 * Whether a shift must be open for this screen. A kitchen device can open the kitchen screen
 * without a shift, because that is its home screen and nobody opens a shift there.
 */
export function needsShift(route: RouteWithoutParams, role: string): boolean {
  return route === "Cashier" || (route === "Kitchen" && homeRouteFor(role) !== "Kitchen");
}

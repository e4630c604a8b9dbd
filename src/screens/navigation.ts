import {
  CommonActions,
  createNavigationContainerRef,
  type RouteProp,
  StackActions,
  useRoute,
} from "@react-navigation/native";
import { createListeners } from "../base/listeners";
import { getDeviceRole } from "../session/device/deviceRole";
import { homeRouteFor } from "../session/device/terminalTag";
import type { PettyEntry } from "../shop/expenses/entries";
import { mayMakeWay } from "../shop/orders/openBill";
import type * as order from "../shop/orders/params";
import type { PickedTerminal } from "../staff/terminal/bindDevice";

/**
 * Every route with its parameters. They may hold names and bills, so they never reach the browser's
 * address bar.
 */
export type AppRoutes = {
  Intro: undefined;
  /** The code is one that has been scanned. */
  Install: { code?: string } | undefined;
  SelectBranch: undefined;
  BranchPicker: undefined;
  TerminalPicker: { branchId: string; branchName: string };
  TerminalPin: PickedTerminal;
  InstallProgress: { branch: string };
  /** Without a user, the PIN is for the device's own administrator. */
  CreatePin: { branch: string; userId?: string };
  ForgotPin: undefined;
  Login: undefined;
  QrHow: undefined;
  WebView: { url: string; title: string };
  Dashboard: undefined;
  Cashier: order.CashierParams | undefined;
  CartDetail: order.CartDetailParams | undefined;
  DineIn: order.DineInParams | undefined;
  CustomMenu: order.CustomMenuParams | undefined;
  LoadOrder: order.LoadOrderParams | undefined;
  BillPreview: order.BillPreviewParams | undefined;
  Receipt: order.ReceiptParams | undefined;
  Cancel: order.CancelParams | undefined;
  Tables: undefined;
  Booking: undefined;
  Member: order.MemberParams | undefined;
  Voucher: undefined;
  /** With the bill for which a member is looked up. */
  QrScan: order.MemberParams | undefined;
  Pay: order.PayParams | undefined;
  Qris: order.TenderParams | undefined;
  Edc: order.TenderParams | undefined;
  Success: order.SuccessParams | undefined;
  Attendance: undefined;
  Shift: undefined;
  Recap: undefined;
  EndShift: undefined;
  History: undefined;
  /** The code is one that has been scanned. */
  QelOrder: { code?: string } | undefined;
  Kitchen: undefined;
  Printers: undefined;
  Settings: undefined;
  CustomerDisplay: undefined;
  QueueView: undefined;
  SplitBill: order.SplitBillParams | undefined;
  MoveItems: order.MoveParams | undefined;
  MoveTable: order.MoveParams | undefined;
  PromotionList: order.PromotionListParams | undefined;
  MenuPrinting: undefined;
  Stock: undefined;
  TableTimer: undefined;
  Sync: undefined;
  Log: undefined;
  About: undefined;
  Help: undefined;
  MenuManagement: undefined;
  Idle: undefined;
  TopupDeposit: order.TopupDepositParams | undefined;
  PettyCash: undefined;
  PettyCashForm: undefined;
  PettyCashDetail: PettyEntry;
  Expense: undefined;
};

export type RouteName = keyof AppRoutes;

/** Those that open without parameters, as from a menu. */
export type PlainRoute = {
  [Name in RouteName]: undefined extends AppRoutes[Name] ? Name : never;
}[RouteName];

/** The root hands it to the navigation container. Screens call the functions below. */
export const navigationRef = createNavigationContainerRef<AppRoutes>();

type ParamsOf<Name extends RouteName> = undefined extends AppRoutes[Name]
  ? [params?: AppRoutes[Name]]
  : [params: AppRoutes[Name]];

/**
 * Opens a route. One that is open already comes back to the front with the new parameters, unless an
 * open cashier lies above it: going back past that would throw its bill away. A receipt always lies above
 * whatever asked for it, and Back leads there.
 */
export function openRoute<Name extends RouteName>(name: Name, ...[params]: ParamsOf<Name>): void {
  if (!navigationRef.isReady()) return;
  const open = navigationRef.getRootState()?.routes.map((route) => route.name) ?? [];
  const pop = name !== "Receipt" && open.lastIndexOf(name) >= open.lastIndexOf("Cashier");
  navigationRef.dispatch(CommonActions.navigate(name, params, { pop }));
}

/** The route in front; undefined before there is one. */
export function currentRoute(): RouteName | undefined {
  return navigationRef.isReady() ? navigationRef.getCurrentRoute()?.name : undefined;
}

/** The route to which Back leads. */
export function previousRoute(): RouteName | undefined {
  if (!navigationRef.isReady()) return undefined;
  return navigationRef.getRootState()?.routes.at(-2)?.name as RouteName | undefined;
}

const newStacks = createListeners();

/** The root calls it when a new stack stands. */
export const announceNewStack = newStacks.notify;

/**
 * Resolves when another stack has taken the place of the present one. To be asked for before the
 * change that brings it, which may be drawn before whoever made the change goes on.
 */
export function nextStack(): Promise<void> {
  return new Promise((resolve) => {
    const stop = newStacks.subscribe(() => {
      stop();
      resolve();
    });
  });
}

/** What the screen was opened with; its route stands in the angle brackets. */
export function useRouteParams<Name extends RouteName>(): RouteProp<AppRoutes, Name>["params"] {
  return useRoute<RouteProp<AppRoutes, Name>>().params;
}

export function canGoBack(): boolean {
  return navigationRef.isReady() && navigationRef.canGoBack();
}

/** To the previous screen; false where there is none. */
export function goBack(): boolean {
  if (!canGoBack()) return false;
  navigationRef.goBack();
  return true;
}

/** Back to the open screen of one of these routes that lies nearest; false where there is none. */
export function goBackTo(...names: RouteName[]): boolean {
  const open = navigationRef.isReady() ? (navigationRef.getRootState()?.routes ?? []) : [];
  const place = open.findLastIndex(({ name }) => (names as string[]).includes(name));
  if (place < 0) return false;
  navigationRef.dispatch(StackActions.pop(open.length - 1 - place));
  return true;
}

/** Leaves all that was open behind: an empty cashier screen above the device's home. */
export function startNewOrder(): void {
  if (!navigationRef.isReady()) return;
  const home = homeRouteFor(getDeviceRole());
  navigationRef.reset({ index: 1, routes: [{ name: home }, { name: "Cashier" }] });
}

/**
 * To the order that is being taken. Without a dish it makes way for a new one, since its table and its name were meant
 * for other guests; so does one that has been saved, or the next guests' dishes would land on it.
 */
export function takeOrder(): void {
  if (mayMakeWay()) startNewOrder();
  else openRoute("Cashier");
}

/** To these nobody goes back once they have led to a payment. */
const PAID_ON: readonly string[] = ["Pay", "Qris", "Edc", "Success", "Receipt"];

/**
 * A bill that is paid whole leaves only the device's home behind. After a part of it, the screens below the
 * payment stay: there the next guest pays.
 */
export function showPaid(success: order.SuccessParams, isWhole: boolean): void {
  const state = navigationRef.isReady() ? navigationRef.getRootState() : undefined;
  if (!state) return;
  const below = isWhole
    ? [{ name: homeRouteFor(getDeviceRole()) }]
    : state.routes.filter(({ name }) => !PAID_ON.includes(name));
  const routes: { name: string; params?: object }[] = [
    ...below,
    { name: "Success", params: success },
  ];
  navigationRef.dispatch(CommonActions.reset({ index: routes.length - 1, routes }));
}

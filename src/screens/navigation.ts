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
import type { PettyCashEntry } from "../shop/expenses/expenseEntries";
import { canReplaceOpenBill } from "../shop/orders/openBill";
import type * as order from "../shop/orders/params";
import type { PickedTerminal } from "../staff/terminal/bindToTerminal";

/**
 * All routes with their parameters. Parameters may hold names and bills, so they never appear in
 * the browser's address bar.
 */
export type AppRoutes = {
  Intro: undefined;
  /** `code`: a terminal's code from a scanned QR code. */
  Install: { code?: string } | undefined;
  SelectBranch: undefined;
  BranchPicker: undefined;
  TerminalPicker: { branchId: string; branchName: string };
  TerminalPin: PickedTerminal;
  InstallProgress: { branch: string };
  /** Without `userId`, the PIN is for the built-in owner. */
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
  /**
   * The bill for which a member's QR code is scanned. Without a bill, other kinds of codes can be
   * scanned too.
   */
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
  /** `code`: a scanned code of an online order. */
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
  PettyCashDetail: PettyCashEntry;
  Expense: undefined;
};

export type RouteName = keyof AppRoutes;

/** The routes that can be opened without parameters, for example from a menu. */
export type RouteWithoutParams = {
  [Name in RouteName]: undefined extends AppRoutes[Name] ? Name : never;
}[RouteName];

/**
 * The root passes this to the navigation container. Screens use functions such as `openRoute`
 * instead.
 */
export const navigationRef = createNavigationContainerRef<AppRoutes>();

type ParamsOf<Name extends RouteName> = undefined extends AppRoutes[Name]
  ? [params?: AppRoutes[Name]]
  : [params: AppRoutes[Name]];

/**
 * Opens a screen. If it is already open, the app goes back to it and gives it the new parameters.
 * It doesn't go back past an open cashier screen, because that would close its bill: then the
 * screen opens a second time. A receipt opens above the current screen, so that Back returns there,
 * unless the current screen is a receipt itself.
 */
export function openRoute<Name extends RouteName>(name: Name, ...[params]: ParamsOf<Name>): void {
  if (!navigationRef.isReady()) return;
  const stack = navigationRef.getRootState()?.routes.map((route) => route.name) ?? [];
  const pop = name !== "Receipt" && stack.lastIndexOf(name) >= stack.lastIndexOf("Cashier");
  navigationRef.dispatch(CommonActions.navigate(name, params, { pop }));
}

/** The route that is shown now; undefined before navigation is ready. */
export function currentRoute(): RouteName | undefined {
  return navigationRef.isReady() ? navigationRef.getCurrentRoute()?.name : undefined;
}

/** The route to which Back leads; undefined if there is none. */
export function previousRoute(): RouteName | undefined {
  if (!navigationRef.isReady()) return undefined;
  return navigationRef.getRootState()?.routes.at(-2)?.name as RouteName | undefined;
}

const newStacks = createListeners();

/** The root calls this when it has mounted a new navigation stack, for example after a sign-in. */
export const announceNewStack = newStacks.notify;

/**
 * Resolves when a new navigation stack has replaced the current one. Call it before the change that
 * replaces the stack: the new one may be mounted before your next line runs.
 */
export function waitForNewStack(): Promise<void> {
  return new Promise((resolve) => {
    const stop = newStacks.subscribe(() => {
      stop();
      resolve();
    });
  });
}

/**
 * The parameters with which this screen was opened. Give the route's name as the type argument:
 * `useRouteParams<"Install">()`.
 */
export function useRouteParams<Name extends RouteName>(): RouteProp<AppRoutes, Name>["params"] {
  return useRoute<RouteProp<AppRoutes, Name>>().params;
}

export function canGoBack(): boolean {
  return navigationRef.isReady() && navigationRef.canGoBack();
}

/** Goes back to the previous screen. Returns false if there is none. */
export function goBack(): boolean {
  if (!canGoBack()) return false;
  navigationRef.goBack();
  return true;
}

/** Goes back to the nearest open screen of these routes. Returns false if none is open. */
export function goBackTo(...names: RouteName[]): boolean {
  const stack = navigationRef.isReady() ? (navigationRef.getRootState()?.routes ?? []) : [];
  const position = stack.findLastIndex(({ name }) => (names as string[]).includes(name));
  if (position < 0) return false;
  navigationRef.dispatch(StackActions.pop(stack.length - 1 - position));
  return true;
}

/** Closes all screens and opens an empty cashier screen above the device's home screen. */
export function startNewOrder(): void {
  if (!navigationRef.isReady()) return;
  const home = homeRouteFor(getDeviceRole());
  navigationRef.reset({ index: 1, routes: [{ name: home }, { name: "Cashier" }] });
}

/**
 * Opens the cashier screen. The open bill stays on it only if it has dishes and isn't saved. An
 * empty or saved bill is replaced by a new one, because the next dishes are for other guests.
 */
export function openCashierScreen(): void {
  if (canReplaceOpenBill()) startNewOrder();
  else openRoute("Cashier");
}

/** Screens that are removed from the stack after a payment, so that Back can't reopen them. */
const PAYMENT_ROUTES: readonly string[] = ["Pay", "Qris", "Edc", "Success", "Receipt"];

/**
 * Shows that the payment succeeded. If the bill is fully paid (`isWhole`), Back then leads to the
 * home screen. After a part payment, the screens from before the payment stay open, so that the
 * next guest can pay there.
 */
export function showPaymentSuccess(success: order.SuccessParams, isWhole: boolean): void {
  const state = navigationRef.isReady() ? navigationRef.getRootState() : undefined;
  if (!state) return;
  const routesBelow = isWhole
    ? [{ name: homeRouteFor(getDeviceRole()) }]
    : state.routes.filter(({ name }) => !PAYMENT_ROUTES.includes(name));
  const routes: { name: string; params?: object }[] = [
    ...routesBelow,
    { name: "Success", params: success },
  ];
  navigationRef.dispatch(CommonActions.reset({ index: routes.length - 1, routes }));
}

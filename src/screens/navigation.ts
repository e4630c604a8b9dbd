import { CommonActions, createNavigationContainerRef } from "@react-navigation/native";
import { getDeviceRole } from "../lib/device/deviceRole";
import { homeRouteFor } from "../lib/device/terminalTag";

/**
 * Every route with its parameters. They may hold names and bills, so they never reach the browser's
 * address bar.
 */
export type AppRoutes = {
  Intro: undefined;
  Install: undefined;
  SelectBranch: undefined;
  BranchPicker: undefined;
  TerminalPicker: { branchId: string; branchName: string };
  TerminalPin: undefined;
  InstallProgress: undefined;
  CreatePin: undefined;
  ForgotPin: undefined;
  Login: undefined;
  QrHow: undefined;
  WebView: undefined;
  Dashboard: undefined;
  Cashier: undefined;
  CartDetail: undefined;
  DineIn: undefined;
  CustomMenu: undefined;
  LoadOrder: undefined;
  BillPreview: undefined;
  Receipt: undefined;
  Cancel: undefined;
  Tables: undefined;
  Booking: undefined;
  Member: undefined;
  Voucher: undefined;
  QrScan: undefined;
  Pay: undefined;
  Qris: undefined;
  Edc: undefined;
  Success: undefined;
  Attendance: undefined;
  Shift: undefined;
  Recap: undefined;
  EndShift: undefined;
  History: undefined;
  QelOrder: undefined;
  Kitchen: undefined;
  Printers: undefined;
  Settings: undefined;
  CustomerDisplay: undefined;
  QueueView: undefined;
  SplitBill: undefined;
  MoveItems: undefined;
  MoveTable: undefined;
  PromotionList: undefined;
  MenuPrinting: undefined;
  Stock: undefined;
  TableTimer: undefined;
  Sync: undefined;
  Log: undefined;
  About: undefined;
  Help: undefined;
  MenuManagement: undefined;
  Idle: undefined;
  TopupDeposit: undefined;
  PettyCash: undefined;
  PettyCashForm: undefined;
  PettyCashDetail: undefined;
  Expense: undefined;
};

export type RouteName = keyof AppRoutes;

/** The root hands it to the navigation container. Screens call the functions below. */
export const navigationRef = createNavigationContainerRef<AppRoutes>();

type ParamsOf<Name extends RouteName> = AppRoutes[Name] extends undefined
  ? []
  : [params: AppRoutes[Name]];

/** Opens a route. One that is open already comes back to the front with the new parameters. */
export function openRoute<Name extends RouteName>(name: Name, ...[params]: ParamsOf<Name>): void {
  if (navigationRef.isReady()) {
    navigationRef.dispatch(CommonActions.navigate(name, params, { pop: true }));
  }
}

export function canGoBack(): boolean {
  return navigationRef.isReady() && navigationRef.canGoBack();
}

/** To the previous screen, where there is one. */
export function goBack(): void {
  if (canGoBack()) navigationRef.goBack();
}

/** Leaves all that was open behind: an empty cashier screen above the device's home. */
export function startNewOrder(): void {
  if (!navigationRef.isReady()) return;
  const home = homeRouteFor(getDeviceRole());
  navigationRef.reset({ index: 1, routes: [{ name: home }, { name: "Cashier" }] });
}

/*
 * Ties each route name to its screen component and title key, and derives from that one table the
 * two route lists that `GuardedStacks` registers, one for signed-in devices and one for signed-out
 * devices. The signed-out list is written by hand, while the signed-in list is the whole table
 * minus a few exceptions, so a new entry in the table is open to signed-in devices unless it is
 * excluded. Both lists are built once, when the module loads. `useRouteGuards` also reads the
 * signed-out list, to decide whether a device without a user must leave the current screen.
 */
import type { ComponentType } from "react";
import type { TextKey } from "../../base/i18n/lookup";
import { SelectBranchScreen } from "../../screens/branch/SelectBranchScreen";
import { CashierScreen } from "../../screens/cashier/CashierScreen";
import { MenuManagementScreen } from "../../screens/catalogue/MenuManagementScreen";
import { StockScreen } from "../../screens/catalogue/StockScreen";
import { CustomerDisplayScreen } from "../../screens/displays/CustomerDisplayScreen";
import { IdleScreen } from "../../screens/displays/IdleScreen";
import { QueueViewScreen } from "../../screens/displays/QueueViewScreen";
import { ExpenseScreen } from "../../screens/expenses/ExpenseScreen";
import { PettyCashDetailScreen } from "../../screens/expenses/PettyCashDetailScreen";
import { PettyCashFormScreen } from "../../screens/expenses/PettyCashFormScreen";
import { PettyCashScreen } from "../../screens/expenses/PettyCashScreen";
import { CancelScreen } from "../../screens/history/CancelScreen";
import { HistoryScreen } from "../../screens/history/HistoryScreen";
import { DashboardScreen } from "../../screens/home/DashboardScreen";
import { CreatePinScreen } from "../../screens/install/CreatePinScreen";
import { InstallProgressScreen } from "../../screens/install/InstallProgressScreen";
import { InstallScreen } from "../../screens/install/InstallScreen";
import { IntroScreen } from "../../screens/install/IntroScreen";
import { QrHowScreen } from "../../screens/install/QrHowScreen";
import { KitchenScreen } from "../../screens/kitchen/KitchenScreen";
import { MemberScreen } from "../../screens/members/MemberScreen";
import { TopupDepositScreen } from "../../screens/members/TopupDepositScreen";
import type { RouteName } from "../../screens/navigation";
import { QelOrderScreen } from "../../screens/onlineOrders/QelOrderScreen";
import { BillPreviewScreen } from "../../screens/order/BillPreviewScreen";
import { CartDetailScreen } from "../../screens/order/CartDetailScreen";
import { CustomMenuScreen } from "../../screens/order/CustomMenuScreen";
import { DineInScreen } from "../../screens/order/DineInScreen";
import { LoadOrderScreen } from "../../screens/order/LoadOrderScreen";
import { EdcScreen } from "../../screens/payment/EdcScreen";
import { PayScreen } from "../../screens/payment/PayScreen";
import { QrisScreen } from "../../screens/payment/QrisScreen";
import { SuccessScreen } from "../../screens/payment/SuccessScreen";
import { MenuPrintingScreen } from "../../screens/printing/MenuPrintingScreen";
import { PrintersScreen } from "../../screens/printing/PrintersScreen";
import { ReceiptScreen } from "../../screens/printing/ReceiptScreen";
import { QrScanScreen } from "../../screens/scan/QrScanScreen";
import { AboutScreen } from "../../screens/settings/AboutScreen";
import { HelpScreen } from "../../screens/settings/HelpScreen";
import { SettingsScreen } from "../../screens/settings/SettingsScreen";
import { WebViewScreen } from "../../screens/settings/WebViewScreen";
import { AttendanceScreen } from "../../screens/shift/AttendanceScreen";
import { EndShiftScreen } from "../../screens/shift/EndShiftScreen";
import { RecapScreen } from "../../screens/shift/RecapScreen";
import { ShiftScreen } from "../../screens/shift/ShiftScreen";
import { ForgotPinScreen } from "../../screens/signIn/ForgotPinScreen";
import { LoginScreen } from "../../screens/signIn/LoginScreen";
import { LogScreen } from "../../screens/sync/LogScreen";
import { SyncScreen } from "../../screens/sync/SyncScreen";
import { BookingScreen } from "../../screens/tables/BookingScreen";
import { MoveItemsScreen } from "../../screens/tables/MoveItemsScreen";
import { MoveTableScreen } from "../../screens/tables/MoveTableScreen";
import { SplitBillScreen } from "../../screens/tables/SplitBillScreen";
import { TablesScreen } from "../../screens/tables/TablesScreen";
import { TableTimerScreen } from "../../screens/tables/TableTimerScreen";
import { TerminalPickerScreen } from "../../screens/terminal/TerminalPickerScreen";
import { TerminalPinScreen } from "../../screens/terminal/TerminalPinScreen";
import { PromotionListScreen } from "../../screens/vouchers/PromotionListScreen";
import { VoucherScreen } from "../../screens/vouchers/VoucherScreen";

/**
 * The title is kept as a key because this table is built once, at load, while `GuardedStacks`
 * translates the key each time it renders. A translated text stored here would keep the language
 * that was set at startup. `ComponentType` without an argument describes a component that requires
 * no props.
 */
type RouteScreen = { titleKey: TextKey; screen: ComponentType };

/**
 * The `Record` over `RouteName` makes the compiler demand an entry for each route name and reject
 * names that aren't routes. An entry alone makes a route available after sign-in; a signed-out
 * device gets it only if `SIGNED_OUT_NAMES` lists it too. The order of the entries is the order in
 * which the signed-in screens are registered, but it doesn't choose the first screen, because the
 * navigator receives an explicit `initialRouteName`. "SelectBranch" and "BranchPicker" share one
 * component and one title, yet they are separate routes: the start route of an unbound device is
 * "BranchPicker".
 */
const SCREENS: Readonly<Record<RouteName, RouteScreen>> = {
  Login: { titleKey: "title_login", screen: LoginScreen },
  Intro: { titleKey: "title_welcome", screen: IntroScreen },
  Install: { titleKey: "title_claim", screen: InstallScreen },
  SelectBranch: { titleKey: "title_branch", screen: SelectBranchScreen },
  BranchPicker: { titleKey: "title_branch", screen: SelectBranchScreen },
  TerminalPicker: { titleKey: "terminal_pick_title", screen: TerminalPickerScreen },
  TerminalPin: { titleKey: "terminal_pin_title", screen: TerminalPinScreen },
  InstallProgress: { titleKey: "title_setup", screen: InstallProgressScreen },
  CreatePin: { titleKey: "title_create_pin", screen: CreatePinScreen },
  ForgotPin: { titleKey: "title_forgot_pin", screen: ForgotPinScreen },
  QrHow: { titleKey: "g_qrhow_title", screen: QrHowScreen },
  WebView: { titleKey: "title_web", screen: WebViewScreen },
  Dashboard: { titleKey: "title_dashboard", screen: DashboardScreen },
  Cashier: { titleKey: "title_cashier", screen: CashierScreen },
  CartDetail: { titleKey: "title_cart", screen: CartDetailScreen },
  DineIn: { titleKey: "title_dinein", screen: DineInScreen },
  CustomMenu: { titleKey: "title_custom", screen: CustomMenuScreen },
  LoadOrder: { titleKey: "title_saved", screen: LoadOrderScreen },
  BillPreview: { titleKey: "title_bill", screen: BillPreviewScreen },
  Receipt: { titleKey: "title_receipt", screen: ReceiptScreen },
  Cancel: { titleKey: "title_cancel", screen: CancelScreen },
  Tables: { titleKey: "title_tables", screen: TablesScreen },
  Booking: { titleKey: "title_booking", screen: BookingScreen },
  Member: { titleKey: "title_member", screen: MemberScreen },
  Voucher: { titleKey: "title_voucher", screen: VoucherScreen },
  QrScan: { titleKey: "title_scan", screen: QrScanScreen },
  Pay: { titleKey: "title_pay", screen: PayScreen },
  Qris: { titleKey: "title_qris", screen: QrisScreen },
  Edc: { titleKey: "title_edc", screen: EdcScreen },
  Success: { titleKey: "title_success", screen: SuccessScreen },
  Attendance: { titleKey: "title_attendance", screen: AttendanceScreen },
  Shift: { titleKey: "title_shift", screen: ShiftScreen },
  Recap: { titleKey: "title_recap", screen: RecapScreen },
  EndShift: { titleKey: "title_close", screen: EndShiftScreen },
  History: { titleKey: "title_history", screen: HistoryScreen },
  QelOrder: { titleKey: "title_qel", screen: QelOrderScreen },
  Kitchen: { titleKey: "title_kitchen", screen: KitchenScreen },
  Printers: { titleKey: "title_printer", screen: PrintersScreen },
  Settings: { titleKey: "title_settings", screen: SettingsScreen },
  CustomerDisplay: { titleKey: "title_display", screen: CustomerDisplayScreen },
  QueueView: { titleKey: "queue_title", screen: QueueViewScreen },
  SplitBill: { titleKey: "title_split", screen: SplitBillScreen },
  MoveItems: { titleKey: "title_move_items", screen: MoveItemsScreen },
  MoveTable: { titleKey: "title_move_table", screen: MoveTableScreen },
  PromotionList: { titleKey: "title_promo", screen: PromotionListScreen },
  MenuPrinting: { titleKey: "title_menu_print", screen: MenuPrintingScreen },
  Stock: { titleKey: "title_stock", screen: StockScreen },
  TableTimer: { titleKey: "title_timer", screen: TableTimerScreen },
  Sync: { titleKey: "title_sync", screen: SyncScreen },
  Log: { titleKey: "title_log", screen: LogScreen },
  About: { titleKey: "title_about", screen: AboutScreen },
  Help: { titleKey: "title_help", screen: HelpScreen },
  Idle: { titleKey: "title_idle", screen: IdleScreen },
  MenuManagement: { titleKey: "title_menu", screen: MenuManagementScreen },
  TopupDeposit: { titleKey: "title_topup", screen: TopupDepositScreen },
  PettyCash: { titleKey: "title_petty", screen: PettyCashScreen },
  PettyCashForm: { titleKey: "title_petty_form", screen: PettyCashFormScreen },
  PettyCashDetail: { titleKey: "title_petty_detail", screen: PettyCashDetailScreen },
  Expense: { titleKey: "title_expense", screen: ExpenseScreen },
};

/**
 * A table entry together with its own name, so that `GuardedStacks` can render a screen from a
 * single value. The name serves there both as the route name and as the React key, so it must be
 * unique within a list.
 */
export type AppRoute = RouteScreen & { name: RouteName };

/**
 * Copies the entry but keeps the same component reference. For example, "Login" becomes `{ name:
 * "Login", titleKey: "title_login", screen: LoginScreen }`. Since this runs at load and not during
 * a render, the navigator sees the same component each time; a component created anew on each
 * render would lose its state.
 */
const routeOf = (name: RouteName): AppRoute => ({ name, ...SCREENS[name] });

/**
 * These names have two effects. They are the screens that exist in the stack of a signed-out
 * device, and they are the ones that `showsSignedInRoute` accepts: if such a device shows another
 * route when it is checked, its stack is reset to "Intro". For that reason "Intro" has to stay in
 * this list, and so do "Login" and "BranchPicker", the start routes of a bound and an unbound
 * device. The order has no effect on which screen opens first.
 */
const SIGNED_OUT_NAMES: readonly RouteName[] = [
  "Intro",
  "Install",
  "SelectBranch",
  "BranchPicker",
  "TerminalPicker",
  "TerminalPin",
  "InstallProgress",
  "CreatePin",
  "ForgotPin",
  "Login",
  "QrHow",
  "WebView",
];
/**
 * Names taken out of the signed-in list. Each must also be in `SIGNED_OUT_NAMES`, or its screen
 * would be registered in neither stack and could never open. Of the twelve signed-out routes,
 * these two are dropped and the other ten exist in both stacks. "Login" is one of those ten, and
 * `mustReturnToStart` accepts it on a signed-in device when "Dashboard" or "Shift" is at the
 * bottom of the stack.
 */
const ONLY_SIGNED_OUT_NAMES: readonly RouteName[] = ["Intro", "QrHow"];

/** The routes of a device without a signed-in user. */
export const SIGNED_OUT_ROUTES = SIGNED_OUT_NAMES.map(routeOf);

/**
 * The routes of a signed-in device. Most signed-out routes are among them, because staff can bind
 * the terminal again or renew a PIN.
 */
export const SIGNED_IN_ROUTES = (Object.keys(SCREENS) as RouteName[])
  .filter((name) => !ONLY_SIGNED_OUT_NAMES.includes(name))
  .map(routeOf);

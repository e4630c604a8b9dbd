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

export type AppRoute = {
  name: RouteName;
  titleKey: TextKey;
  screen: ComponentType;
};

/** The routes of a device on which nobody is signed in. */
export const GUEST_ROUTES: readonly AppRoute[] = [
  { name: "Intro", titleKey: "title_welcome", screen: IntroScreen },
  { name: "Install", titleKey: "title_claim", screen: InstallScreen },
  { name: "SelectBranch", titleKey: "title_branch", screen: SelectBranchScreen },
  { name: "BranchPicker", titleKey: "title_branch", screen: SelectBranchScreen },
  { name: "TerminalPicker", titleKey: "terminal_pick_title", screen: TerminalPickerScreen },
  { name: "TerminalPin", titleKey: "terminal_pin_title", screen: TerminalPinScreen },
  { name: "InstallProgress", titleKey: "title_setup", screen: InstallProgressScreen },
  { name: "CreatePin", titleKey: "title_create_pin", screen: CreatePinScreen },
  { name: "ForgotPin", titleKey: "title_forgot_pin", screen: ForgotPinScreen },
  { name: "Login", titleKey: "title_login", screen: LoginScreen },
  { name: "QrHow", titleKey: "g_qrhow_title", screen: QrHowScreen },
  { name: "WebView", titleKey: "title_web", screen: WebViewScreen },
];

/** Guest screens that signed-in screens link to as well: a terminal is bound again, a PIN renewed. */
const SHARED_WITH_GUESTS: readonly RouteName[] = [
  "BranchPicker",
  "SelectBranch",
  "TerminalPicker",
  "TerminalPin",
  "ForgotPin",
  "InstallProgress",
  "CreatePin",
];

export const SIGNED_IN_ROUTES: readonly AppRoute[] = [
  { name: "Login", titleKey: "title_login", screen: LoginScreen },
  { name: "Dashboard", titleKey: "title_dashboard", screen: DashboardScreen },
  { name: "Cashier", titleKey: "title_cashier", screen: CashierScreen },
  { name: "CartDetail", titleKey: "title_cart", screen: CartDetailScreen },
  { name: "DineIn", titleKey: "title_dinein", screen: DineInScreen },
  { name: "CustomMenu", titleKey: "title_custom", screen: CustomMenuScreen },
  { name: "LoadOrder", titleKey: "title_saved", screen: LoadOrderScreen },
  { name: "BillPreview", titleKey: "title_bill", screen: BillPreviewScreen },
  { name: "Receipt", titleKey: "title_receipt", screen: ReceiptScreen },
  { name: "Cancel", titleKey: "title_cancel", screen: CancelScreen },
  { name: "Tables", titleKey: "title_tables", screen: TablesScreen },
  { name: "Booking", titleKey: "title_booking", screen: BookingScreen },
  { name: "Member", titleKey: "title_member", screen: MemberScreen },
  { name: "Voucher", titleKey: "title_voucher", screen: VoucherScreen },
  { name: "QrScan", titleKey: "title_scan", screen: QrScanScreen },
  { name: "Install", titleKey: "title_claim", screen: InstallScreen },
  { name: "Pay", titleKey: "title_pay", screen: PayScreen },
  { name: "Qris", titleKey: "title_qris", screen: QrisScreen },
  { name: "Edc", titleKey: "title_edc", screen: EdcScreen },
  { name: "Success", titleKey: "title_success", screen: SuccessScreen },
  { name: "Attendance", titleKey: "title_attendance", screen: AttendanceScreen },
  { name: "Shift", titleKey: "title_shift", screen: ShiftScreen },
  { name: "Recap", titleKey: "title_recap", screen: RecapScreen },
  { name: "EndShift", titleKey: "title_close", screen: EndShiftScreen },
  { name: "History", titleKey: "title_history", screen: HistoryScreen },
  { name: "QelOrder", titleKey: "title_qel", screen: QelOrderScreen },
  { name: "Kitchen", titleKey: "title_kitchen", screen: KitchenScreen },
  { name: "Printers", titleKey: "title_printer", screen: PrintersScreen },
  { name: "Settings", titleKey: "title_settings", screen: SettingsScreen },
  { name: "CustomerDisplay", titleKey: "title_display", screen: CustomerDisplayScreen },
  { name: "QueueView", titleKey: "queue_title", screen: QueueViewScreen },
  { name: "WebView", titleKey: "title_web", screen: WebViewScreen },
  { name: "SplitBill", titleKey: "title_split", screen: SplitBillScreen },
  { name: "MoveItems", titleKey: "title_move_items", screen: MoveItemsScreen },
  { name: "MoveTable", titleKey: "title_move_table", screen: MoveTableScreen },
  { name: "PromotionList", titleKey: "title_promo", screen: PromotionListScreen },
  { name: "MenuPrinting", titleKey: "title_menu_print", screen: MenuPrintingScreen },
  { name: "Stock", titleKey: "title_stock", screen: StockScreen },
  { name: "TableTimer", titleKey: "title_timer", screen: TableTimerScreen },
  { name: "Sync", titleKey: "title_sync", screen: SyncScreen },
  { name: "Log", titleKey: "title_log", screen: LogScreen },
  { name: "About", titleKey: "title_about", screen: AboutScreen },
  { name: "Help", titleKey: "title_help", screen: HelpScreen },
  { name: "Idle", titleKey: "title_idle", screen: IdleScreen },
  { name: "MenuManagement", titleKey: "title_menu", screen: MenuManagementScreen },
  { name: "TopupDeposit", titleKey: "title_topup", screen: TopupDepositScreen },
  { name: "PettyCash", titleKey: "title_petty", screen: PettyCashScreen },
  { name: "PettyCashForm", titleKey: "title_petty_form", screen: PettyCashFormScreen },
  { name: "PettyCashDetail", titleKey: "title_petty_detail", screen: PettyCashDetailScreen },
  { name: "Expense", titleKey: "title_expense", screen: ExpenseScreen },
  ...SHARED_WITH_GUESTS.flatMap((name) => GUEST_ROUTES.filter((route) => route.name === name)),
];

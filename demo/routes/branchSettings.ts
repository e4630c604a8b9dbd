/*
 * Turns a branch's configuration into the flat rows that devices pull. Each route hands
 * createPullRoute a function that gets the branch, and for tables also the merchant, and returns
 * an array. Some values come from the branch's own settings, while others are fixed here, such as
 * the two stations and the expense accounts. Terminal settings are three rows for each terminal,
 * so a branch with 2 terminals gets 6. Nothing here changes any state.
 */
import { inBranchLanguage } from "../branches";
import { tableStatusOf } from "../floor";
import { createPullRoute, toNumberFlag } from "../pull";
import type { Route } from "../route";

/**
 * The routes with which devices pull a branch's settings, tables, stations, payment methods,
 * expense accounts and terminal settings.
 */
export const branchSettingsRoutes: Route[] = [
  createPullRoute("main/get-branch-settings", ({ branch }) => {
    // Each row is written as key1, key2, value1, value2 and becomes an object at the end. key1
    // alone doesn't identify a row, since "Branch" and "Rounding" occur more than once. value1
    // mixes numbers and text, so String() makes it text throughout: a missing rounding step
    // becomes 1 and is sent as "1". Any currency other than IDR gets the locale "en-AU".
    const { currency, priceSettings, posConfig } = branch;
    return [
      ["Branch", "Name", branch.name, branch.id],
      ["Branch", "Currency", currency, currency === "IDR" ? "id-ID" : "en-AU"],
      ["Tax", "PPN", priceSettings.taxPercentage, "persen inklusif"],
      ["Service", "Charge", priceSettings.serviceChargePercent, "persen eksklusif"],
      ["Rounding", "Step", posConfig.roundingStep ?? 1, ""],
      ["Rounding", "Mode", "NEAREST", "NEAREST|UP|DOWN"],
      ["Stock", "EnableRealtime", toNumberFlag(posConfig.posBehaviorSettings.trackStock), ""],
      ["Queue", "EnablePrefix", "1", "A"],
      ["QelOrder", "EnableWebSocket", "1", ""],
      ["QelOrder", "EnableSound", "1", ""],
      ["Device", "EnableWakelock", "1", ""],
      ["Network", "WifiSsid", "lembayung", ""],
    ].map(([key1, key2, value1, value2]) => ({ key1, key2, value1: String(value1), value2 }));
  }),
  createPullRoute("main/get-table", ({ branch, merchant }) =>
    merchant.floor.tables
      .filter(({ branchId }) => branchId === branch.id)
      .map((table) => ({
        tableId: String(table.id),
        tableNo: table.tableNumber,
        section: table.section,
        capacity: table.capacity,
        status: tableStatusOf(table, merchant.reservations),
        statusSince: table.statusSince,
      })),
  ),
  createPullRoute("qel_api/pull/pull-station-data", ({ branch }) =>
    [
      { id: "DAPUR", stationName: inBranchLanguage(branch, "Dapur", "Kitchen"), flagDefault: 1 },
      { id: "BAR", stationName: "Bar", flagDefault: 0 },
    ].map((station) => ({
      ...station,
      printerName: `Printer ${station.stationName}`,
      connection: "Bluetooth",
      printerType: "Bluetooth",
      charPerLine: 32,
      flagActive: 1,
    })),
  ),
  createPullRoute("main/get-payment-method", ({ branch }) => {
    // One setting can switch several methods: payAtCashierEnabled covers cash and both cards, and
    // qrisEnabled covers QRIS and GoPay.
    const offered = branch.posConfig.paymentMethods;
    // The tuple type keeps a type for each position. Without it, every element would be string or
    // boolean, and isOffered could not be used as a boolean below.
    const methods: [id: string, name: string, type: string, isOffered: boolean][] = [
      ["pm-tunai", "Tunai", "cash", offered.payAtCashierEnabled],
      ["pm-debit", "Debit", "card", offered.payAtCashierEnabled],
      ["pm-kredit", "Kredit", "card", offered.payAtCashierEnabled],
      ["pm-qris", "QRIS", "online", offered.qrisEnabled],
      ["pm-gopay", "GoPay", "online", offered.qrisEnabled],
      ["pm-transfer", "Transfer", "transfer", offered.manualTransferEnabled],
      ["pm-deposit", "Deposit", "deposit", branch.posConfig.memberLookupEnabled],
    ];
    // A method that isn't offered stays in the list and differs only in its flag. sortOrder
    // follows the position above, from 1 for pm-tunai to 7 for pm-deposit, so moving a row changes
    // the order that devices get.
    return methods.map(([methodId, name, type, isOffered], index) => ({
      methodId,
      name,
      type,
      flagActive: toNumberFlag(isOffered),
      sortOrder: index + 1,
    }));
  }),
  createPullRoute("v1/pull/expense-chart-of-accounts", ({ branch }) =>
    EXPENSE_ACCOUNTS.map(([coaId, indonesian, english, type]) => ({
      coaId,
      coaName: inBranchLanguage(branch, indonesian, english),
      type,
      flagActive: 1,
    })),
  ),
  createPullRoute("qel_api/pull/pull-terminal-settings", ({ branch }) =>
    branch.terminals.flatMap(({ id, name, tag }) => [
      { terminalId: id, settingKey: "TerminalName", settingValue: name, flag: 0 },
      {
        terminalId: id,
        settingKey: "receiptFooter",
        settingValue: branch.priceSettings.receiptFooterText,
        flag: toNumberFlag(branch.priceSettings.receiptShowFooter),
      },
      {
        terminalId: id,
        settingKey: "autoPrintKitchen",
        settingValue: "DAPUR",
        flag: toNumberFlag(tag === "kasir"),
      },
    ]),
  ),
];

/**
 * The columns are id, Indonesian name, English name and type. "as const" makes each row a tuple,
 * so that the route can take it apart by position. The route above may use this constant although
 * it is declared later, because its function reads it only when it is called.
 */
const EXPENSE_ACCOUNTS = [
  ["coa-bahan-baku", "Bahan Baku", "Ingredients", "out"],
  ["coa-operasional", "Operasional", "Operations", "out"],
  ["coa-utilitas", "Listrik & Air", "Power & Water", "out"],
  ["coa-kebersihan", "Kebersihan", "Cleaning", "out"],
  ["coa-perbaikan", "Perbaikan", "Repairs", "out"],
  ["coa-transport", "Transport", "Transport", "out"],
  ["coa-lainnya", "Lainnya", "Other", "out"],
  ["coa-tambah-kas", "Tambah Kas Laci", "Cash Top-up", "in"],
] as const;

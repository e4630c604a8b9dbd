/**
 * Builds the printed documents: receipts, kitchen tickets and queue slips. The labels that this
 * file adds are Indonesian in all branches, whatever the language of the screen is.
 */

import { removeLineBreaks } from "../../base/reading";
import { joinBytes } from "./bytes";
import * as esc from "./commands";

/**
 * The paper of a document. `printDocument.ts` fills in missing values from the station's settings.
 */
export type PaperOptions = {
  /** The number of characters in a line. Anything but 48 counts as 32. */
  cols?: number;
  /** Whether the paper is cut after the document. */
  cut?: boolean;
};

type AmountRow = readonly [label: string, sign?: "+" | "-"];

/**
 * The amounts between the subtotal and the total, in the order in which they are printed. The
 * voucher is printed after these, and before `DELIVERY_AMOUNTS`.
 */
const BILL_AMOUNTS = {
  discount: ["Diskon", "-"],
  service: ["Service 5%"],
  tip: ["Tip", "+"],
  tax: ["PPN (Inkl.)"],
  feeQEL: ["Fee Layanan"],
  packaging: ["Kemasan"],
} as const satisfies Record<string, AmountRow>;
const DELIVERY_AMOUNTS = {
  ongkir: ["Ongkir"],
  ongkirCut: ["Potongan Ongkir", "-"],
  rounding: ["Pembulatan"],
  other: ["Lainnya"],
} as const satisfies Record<string, AmountRow>;

type PrintedAmount = keyof typeof BILL_AMOUNTS | keyof typeof DELIVERY_AMOUNTS;

/**
 * The data of a printed receipt. Charges, change and similar amounts aren't printed if they are
 * missing or 0.
 */
export type ReceiptPrintData = PaperOptions & {
  [Name in PrintedAmount]?: number;
} & {
  shop: string;
  addr?: string;
  trx?: string;
  cashier?: string;
  datetime?: string;
  unpaid?: boolean;
  currency?: string;
  /**
   * `price`: the price of one unit, after the line's discount. `discount`: that of the whole line;
   * it is already taken off.
   */
  items: readonly { name: string; qty: number; price: number; discount?: number }[];
  subtotal: number;
  serviceLabel?: string;
  voucherCode?: string;
  voucherAmount?: number;
  total: number;
  method?: string;
  /**
   * Printed instead of `method`, if there were several payments or if the bill isn't fully paid.
   */
  payments?: readonly { method: string; amount: number }[];
  /** The amount that is still due. */
  rest?: number;
  /** The cash that was tendered. */
  paid?: number;
  change?: number;
  refunds?: readonly { label: string; amount: number }[];
  qr?: string;
  footer?: string;
  logo?: esc.RasterImage;
};

export type KitchenTicketPrint = PaperOptions & {
  /** The heading of the ticket. */
  station: string;
  no: string;
  table?: string;
  mode?: string;
  time?: string;
  cashier?: string;
  items: readonly { name: string; qty: number; note?: string }[];
};

export type QueueSlipData = PaperOptions & {
  queueNo: string;
  branch: string;
  time?: string;
  table?: string;
  mode?: string;
  terminalCode?: string;
};

const widthOf = ({ cols }: PaperOptions) => esc.readCols(cols);

const ruleOf = (paper: PaperOptions) => esc.text("-".repeat(widthOf(paper)));

const feedAndCut = ({ cut }: PaperOptions) =>
  esc.FEED_TO_BLADE + (cut === false ? "" : esc.CUT_PAPER);

/** The text as it is printed. One letter can become several: "…" becomes "...". */
const toPrinted = (line: string) => esc.text(line).slice(0, -1);

/**
 * Splits a text into lines at its blanks. A word that is wider than the paper, such as a sale's
 * number, is split, too: after a hyphen if it has one.
 */
function splitLine(line: string, width: number): string[] {
  const whole = toPrinted(line);
  const parts =
    whole.length > width &&
    whole.match(
      new RegExp(`\\S.{0,${width - 1}}(?=\\s|$)|\\S{0,${width - 1}}-|\\S{${width}}`, "g"),
    );
  return parts || [whole];
}

const splitText = (lines: string, width: number) =>
  lines
    .split("\n")
    .flatMap((line) => splitLine(line, width))
    .map(esc.text)
    .join("");

const NOTE_PREFIX = "  * ";

/**
 * Indents all lines except the first. Otherwise a line break in a name or a note could look like
 * another dish.
 */
function withHangingIndent(prefix: string, words: string, width: number): string {
  return words
    .split(/[\r\n]+/)
    .filter(Boolean)
    .flatMap((line) => splitLine(line, width - prefix.length))
    .map((line, index) => esc.text((index === 0 ? prefix : " ".repeat(prefix.length)) + line))
    .join("");
}

/** A heading in letters of double size. */
const heading = (line: string, width: number = esc.ESC_COLS) =>
  esc.ALIGN_CENTRE + esc.DOUBLE_SIZE + splitText(line, width / 2) + esc.NORMAL_SIZE;

/** A label with its amount. If both together are too wide, the amount gets a line of its own. */
function buildRow(what: string, howMuch: string, width: number): string {
  const [left, right] = [toPrinted(removeLineBreaks(what)), toPrinted(howMuch)];
  return left.length + right.length < width
    ? esc.row2(left, right, width)
    : splitText(left, width) + esc.row2("", right, width);
}

const bold = (lines: string) => esc.BOLD + lines + esc.BOLD_OFF;

/**
 * Prints a text without its line breaks. A customer's name could otherwise add lines to the
 * document.
 */
const lineOf = (line: string, width: number) => splitText(removeLineBreaks(line), width);

const linesOf = (width: number, ...lines: (string | undefined)[]) =>
  lines.map((line) => (line ? lineOf(line, width) : "")).join("");

/** The rows about payments: labels with their amounts. */
function describePayments({
  payments,
  method,
  paid,
  currency,
}: ReceiptPrintData): [string, string][] {
  const money = (amount: number) => esc.escMoney(amount, currency);
  if (!payments) return method ? [["Bayar", paid ? `${method} ${money(paid)}` : method]] : [];
  const rows = payments.map((each): [string, string] => [each.method, money(each.amount)]);
  return paid ? [...rows, ["Uang Tunai", money(paid)]] : rows;
}

const describeTable = ({ table }: { table?: string }) => table && `Meja: ${table}`;

export function buildReceiptBytes(data: ReceiptPrintData): Uint8Array {
  const width = widthOf(data);
  const rule = ruleOf(data);
  const money = (amount: number) => esc.escMoney(amount, data.currency);
  const row = (left: string, right: string) => buildRow(left, right, width);
  const amountRow = (label: string, amount: number | undefined, sign = "") =>
    amount ? row(label, sign + money(amount)) : "";
  const amountRows = (rows: Partial<Record<PrintedAmount, AmountRow>>) =>
    (Object.entries(rows) as [PrintedAmount, AmountRow][]).map(([name, [label, sign]]) =>
      amountRow((name === "service" ? data.serviceLabel : undefined) ?? label, data[name], sign),
    );
  const { voucherCode, voucherAmount } = data;

  return joinBytes([
    esc.RESET_PRINTER,
    data.logo ? esc.buildRasterImageBytes(data.logo, width) : "",
    heading(data.shop, width),
    data.addr ? splitText(data.addr, width) : "",
    linesOf(width, data.trx, data.cashier, data.datetime),
    data.unpaid ? esc.text("** BELUM BAYAR **") : "",
    esc.ALIGN_LEFT,
    rule,
    ...data.items.map(
      ({ name, qty, price, discount }) =>
        row(`${qty}x ${name}`, money(qty * price)) +
        (discount ? esc.text(`  Termasuk diskon ${money(discount)}`) : ""),
    ),
    rule,
    row("Subtotal", money(data.subtotal)),
    ...amountRows(BILL_AMOUNTS),
    voucherCode || voucherAmount
      ? row(
          voucherCode ? `Voucher ${voucherCode}` : "Voucher",
          voucherAmount ? `-${money(voucherAmount)}` : "-",
        )
      : "",
    ...amountRows(DELIVERY_AMOUNTS),
    bold(row("TOTAL", money(data.total))),
    ...describePayments(data).map(([label, amount]) => row(label, amount)),
    amountRow("Kembali", data.change),
    ...(data.refunds ?? []).map(({ label, amount }) => amountRow(label, amount, "-")),
    amountRow("Sisa", data.rest),
    data.qr ? esc.buildQrBytes(data.qr) : "",
    esc.ALIGN_CENTRE,
    splitText(data.footer ?? "Terima kasih", width),
    feedAndCut(data),
  ]);
}

export function buildKitchenTicketBytes(data: KitchenTicketPrint): Uint8Array {
  const rule = ruleOf(data);
  const width = widthOf(data);
  return joinBytes([
    esc.RESET_PRINTER,
    heading(data.station.toUpperCase(), width),
    bold(lineOf(data.no, width)),
    linesOf(width, describeTable(data), data.mode, data.time, data.cashier),
    esc.ALIGN_LEFT,
    rule,
    ...data.items.map(
      ({ name, qty, note }) =>
        bold(withHangingIndent(`${qty}x `, name, width)) +
        (note ? withHangingIndent(NOTE_PREFIX, note, width) : ""),
    ),
    rule,
    feedAndCut(data),
  ]);
}

export function buildQueueSlipBytes(data: QueueSlipData): Uint8Array {
  const { queueNo, branch, time, mode, terminalCode } = data;
  const width = widthOf(data);
  return joinBytes([
    esc.RESET_PRINTER,
    heading("ANTREAN"),
    bold(lineOf(queueNo, width)),
    splitText(branch, width),
    linesOf(width, time, describeTable(data), mode, terminalCode && `Terminal: ${terminalCode}`),
    esc.ALIGN_CENTRE,
    esc.text("Mohon tunggu panggilan"),
    feedAndCut(data),
  ]);
}

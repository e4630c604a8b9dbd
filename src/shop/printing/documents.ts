import { joinBytes } from "./bytes";
import * as esc from "./commands";

/** What the app prints. Labels are Indonesian at every branch, as the kitchen knows them. */

/** How the paper is to be used; print routing fills in what the station has. */
export type PaperOptions = {
  /** 48, or else 32. */
  cols?: number;
  /** Only false leaves the paper uncut. */
  cut?: boolean;
};

/** An amount that is absent or 0 has no row. */
export type ReceiptPrintData = PaperOptions & {
  shop: string;
  addr?: string;
  trx?: string;
  cashier?: string;
  datetime?: string;
  unpaid?: boolean;
  currency?: string;
  /** The price is that of one unit. */
  items: readonly { name: string; qty: number; price: number }[];
  subtotal: number;
  discount?: number;
  service?: number;
  serviceLabel?: string;
  tip?: number;
  tax?: number;
  feeQEL?: number;
  packaging?: number;
  voucherCode?: string;
  voucherAmount?: number;
  ongkir?: number;
  ongkirCut?: number;
  rounding?: number;
  total: number;
  method?: string;
  paid?: number;
  change?: number;
  qr?: string;
  footer?: string;
  logo?: esc.RasterImage;
};

export type KitchenTicketPrint = PaperOptions & {
  /** The heading. */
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

const widthOf = ({ cols }: PaperOptions) =>
  cols === esc.ESC_COLS_WIDE ? esc.ESC_COLS_WIDE : esc.ESC_COLS;

const ruleOf = (paper: PaperOptions) => esc.text("-".repeat(widthOf(paper)));

const endOf = ({ cut }: PaperOptions) => esc.FEED + (cut === false ? "" : esc.CUT);

const heading = (line: string) => esc.CENTRED + esc.LARGE + esc.text(line) + esc.NORMAL;

const bold = (lines: string) => esc.BOLD + lines + esc.NOT_BOLD;

const textsOf = (...lines: (string | undefined)[]) =>
  lines.map((line) => (line ? esc.text(line) : "")).join("");

const tableOf = ({ table }: { table?: string }) => table && `Meja: ${table}`;

export function buildReceiptBytes(data: ReceiptPrintData): Uint8Array {
  const width = widthOf(data);
  const rule = ruleOf(data);
  const money = (amount: number) => esc.escMoney(amount, data.currency);
  const row = (left: string, right: string) => esc.row2(left, right, width);
  const amountRow = (label: string, amount: number | undefined, sign = "") =>
    amount ? row(label, sign + money(amount)) : "";
  const { voucherCode, voucherAmount, method, paid } = data;

  return joinBytes([
    esc.START,
    data.logo ? esc.buildRasterImageBytes(data.logo, width) : "",
    heading(data.shop),
    textsOf(data.addr, data.trx, data.cashier, data.datetime),
    data.unpaid ? esc.text("** BELUM BAYAR **") : "",
    esc.LEFT,
    rule,
    ...data.items.map(({ name, qty, price }) => row(`${qty}x ${name}`, money(qty * price))),
    rule,
    row("Subtotal", money(data.subtotal)),
    amountRow("Diskon", data.discount, "-"),
    amountRow(data.serviceLabel ?? "Service 5%", data.service),
    amountRow("Tip", data.tip, "+"),
    amountRow("PPN (Inkl.)", data.tax),
    amountRow("Fee Layanan", data.feeQEL),
    amountRow("Kemasan", data.packaging),
    voucherCode || voucherAmount
      ? row(
          voucherCode ? `Voucher ${voucherCode}` : "Voucher",
          voucherAmount ? `-${money(voucherAmount)}` : "-",
        )
      : "",
    amountRow("Ongkir", data.ongkir),
    amountRow("Potongan Ongkir", data.ongkirCut, "-"),
    amountRow("Pembulatan", data.rounding),
    bold(row("TOTAL", money(data.total))),
    method ? row("Bayar", paid ? `${method} ${money(paid)}` : method) : "",
    amountRow("Kembali", data.change),
    data.qr ? esc.buildQrBytes(data.qr) : "",
    esc.CENTRED,
    esc.text(data.footer ?? "Terima kasih"),
    endOf(data),
  ]);
}

export function buildKitchenTicketBytes(data: KitchenTicketPrint): Uint8Array {
  const rule = ruleOf(data);
  return joinBytes([
    esc.START,
    heading(data.station.toUpperCase()),
    bold(esc.text(data.no)),
    textsOf(tableOf(data), data.mode, data.time, data.cashier),
    esc.LEFT,
    rule,
    ...data.items.map(
      ({ name, qty, note }) =>
        bold(esc.text(`${qty}x ${name}`)) + textsOf(note ? `  * ${note}` : ""),
    ),
    rule,
    endOf(data),
  ]);
}

export function buildQueueSlipBytes(data: QueueSlipData): Uint8Array {
  const { queueNo, branch, time, mode, terminalCode } = data;
  return joinBytes([
    esc.START,
    heading("ANTREAN"),
    bold(esc.text(queueNo)),
    esc.text(branch),
    textsOf(time, tableOf(data), mode, terminalCode && `Terminal: ${terminalCode}`),
    esc.CENTRED,
    esc.text("Mohon tunggu panggilan"),
    endOf(data),
  ]);
}

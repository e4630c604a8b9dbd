import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffect, useMemo, useState } from "react";
import { changeOpenBill } from "../../shop/orders/openBill";
import type { SplitBillParams } from "../../shop/orders/params";
import { drawSalesNum } from "../../shop/orders/savedBills";
import { refreshTillSettings } from "../../shop/orders/tillSettings";
import {
  type BillShare,
  findBills,
  goOn,
  offeredMethods,
  type Split,
  type SplitMethod,
  type SplitOrder,
  shareByItem,
  splitInto,
  splitLines,
  splitOrder,
  toBillPayment,
} from "../../shop/payment/splitBill";
import { findStoredBill } from "../../shop/payment/storedBill";
import { shownTabs } from "../../shop/payment/tenderChoices";
import { readDelivery } from "../../shop/sales/billRecords";
import { type GroupPaid, getGroupPaid } from "../../shop/sales/groupPaid";
import { useFreshData } from "../../ui/useFreshData";
import { whenLoaded } from "../../ui/whenLoaded";
import { openRoute } from "../navigation";
import { useTillSettings } from "../order/useBill";
import { useWallets } from "../payment/useOnlineTab";
import { usePaySettings } from "../payment/usePaySettings";

export type SplitBill = {
  order: SplitOrder;
  split: Split;
  /** What each bill can be paid with. */
  offered: readonly SplitMethod[];
  setSplit: (split: Split) => void;
  /** Into other bills, of which what was paid is taken off. */
  splitAnew: (split: Split) => void;
  /** By bill. */
  amounts: readonly number[];
  shares: readonly BillShare[];
  isPaid: readonly boolean[];
  /** The first one that is still to be paid; -1 without one. */
  next: number;
  /** null until the payments could be read. */
  group: GroupPaid | null;
  /** Why no bill can be paid at all. */
  block: "changed" | "no-number" | "unreadable" | null;
  /** What a bill's guest is asked for; 0 while it can't be paid. */
  dueOf: (bill: number) => number;
  pay: (bill: number) => void;
};

/** An order that its guests pay as bills of their own, and how far they are. */
export function useSplitBill(params: SplitBillParams): SplitBill {
  const { items, mode = "", ongkir = 0, voucher: orderVoucher = null } = params;
  const lines = useMemo(() => splitLines(items), [items]);
  const [chosen, setChosen] = useState<{ split: Split; isBegun: boolean } | null>(null);
  const offered = offeredMethods(shownTabs(usePaySettings().switchedOff), useWallets());
  const usual = offered[0] ?? "Tunai";
  const salesNum = useSalesNum(params.salesNum, lines.length > 0);
  const settings = useTillSettings();
  useFocusEffect(useCallback(() => void refreshTillSettings(), []));

  const number = salesNum ?? "";
  const read = useCallback(async () => {
    const delivery = readDelivery({ ongkir });
    const order = { salesNum: number, items: lines, orderVoucher, mode, delivery };
    const { state } = await findStoredBill(order);
    return { group: await getGroupPaid(number), state };
  }, [number, lines, orderVoucher, mode, ongkir]);
  const { data, hasFailed } = useFreshData(read);
  const { group = null, state } = data ?? {};
  const hasChanged = state === "changed";

  const order = splitOrder(lines, params, settings, hasChanged ? 0 : (group?.grandTotal ?? 0));
  const paid = group ?? { visits: [], fullyPaid: false };
  // Somebody may choose before it is known what was paid.
  const choose = (next: Split) => setChosen({ split: next, isBegun: group !== null });
  const wanted = chosen?.split ?? splitInto(2, lines, "perItem");
  const { methods, ...parts } = chosen?.isBegun ? wanted : goOn(order, wanted, paid);
  const split = {
    ...parts,
    methods: methods.map((method) => (offered.includes(method) ? method : usual)),
  };
  const { amounts, isPaid } = findBills(order, split, paid);
  const isExact =
    split.mode !== "nominal" || amounts.reduce((sum, each) => sum + each, 0) === order.total;
  const findBlock = () => {
    if (hasChanged) return "changed";
    if (salesNum === "") return "no-number";
    return hasFailed && !group ? "unreadable" : null;
  };
  const block = findBlock();
  const rest = Math.max(0, order.total - (group?.paidTotal ?? 0));
  const canPay = group !== null && number !== "" && block === null && isExact;
  const dueOf = (bill: number) =>
    canPay && !isPaid[bill] ? Math.min(amounts[bill] ?? 0, rest) : 0;
  // A bill without dishes is nobody's turn.
  const isOwed = (bill: number) => !isPaid[bill] && (amounts[bill] ?? 0) > 0;
  const first = amounts.findIndex((_, bill) => isOwed(bill));

  return {
    order,
    split,
    offered,
    setSplit: (next) => {
      // The first one may be what was paid before it was split so.
      const first = split.earlier > 0 ? 1 : 0;
      const keep = (amount: number, bill: number) =>
        isPaid[bill] && bill >= first ? amount : undefined;
      choose({ ...next, kept: amounts.map(keep) });
    },
    splitAnew: (next) => choose(goOn(order, next, paid)),
    amounts,
    isPaid,
    group,
    block,
    dueOf,
    shares: shareByItem(order, split),
    next: first >= 0 ? first : isPaid.indexOf(false),
    pay: (bill) => {
      const total = dueOf(bill);
      const method = split.methods[bill];
      if (total === 0 || !method) return;
      openRoute("Pay", toBillPayment(params, order, { total, method, salesNum: number }));
    },
  };
}

/** null while one is drawn, and the empty text where the device has none. */
function useSalesNum(handed = "", isNeeded: boolean): string | null {
  const [drawn, setDrawn] = useState<string | null>(null);
  const known = handed.trim();
  const isMissing = known === "" && isNeeded;
  useEffect(() => {
    if (!isMissing) return;
    return whenLoaded(drawSalesNum(), (salesNum) => {
      setDrawn(salesNum);
      // The cart is this sale too, or it would be charged once more as a whole.
      changeOpenBill((open) => (open.salesNum ? open : { ...open, salesNum }));
    });
  }, [isMissing]);
  return known || drawn;
}

import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffect, useMemo, useState } from "react";
import { changeOpenBill } from "../../shop/orders/openBill";
import type { SplitBillParams } from "../../shop/orders/params";
import { drawSalesNum } from "../../shop/orders/savedBills";
import { refreshTillSettings } from "../../shop/orders/tillSettings";
import { readPayBill } from "../../shop/payment/payBill";
import { prepareSaleOfBill } from "../../shop/payment/saleOfBill";
import {
  calculateSplitOrder,
  continueSplit,
  findParts,
  offeredMethods,
  type PartShare,
  type Split,
  type SplitMethod,
  type SplitOrder,
  shareByItem,
  startSplit,
  toPartPayParams,
  toSplittableLines,
} from "../../shop/payment/splitBill";
import { shownTabs } from "../../shop/payment/tenderChoices";
import { type GroupPaid, getGroupPaid } from "../../shop/sales/groupPaid";
import { useFreshData } from "../../ui/useFreshData";
import { whenLoaded } from "../../ui/whenLoaded";
import { openRoute } from "../navigation";
import { useTillSettings } from "../order/useOpenBillPart";
import { useWallets } from "../payment/useOnlineTab";
import { usePaySettings } from "../payment/usePaySettings";

export type SplitBill = {
  order: SplitOrder;
  split: Split;
  /** The payment methods that can be chosen for a bill. */
  offered: readonly SplitMethod[];
  setSplit: (split: Split) => void;
  /**
   * Changes the number of bills or the way in which the order is split. Earlier payments are taken
   * into account.
   */
  splitAnew: (split: Split) => void;
  /** The amount of each bill. */
  amounts: readonly number[];
  shares: readonly PartShare[];
  isPaid: readonly boolean[];
  /**
   * The index of the bill that is paid next; -1 if all are paid. Bills with an amount come first.
   */
  next: number;
  /** The payments so far; null until they are loaded, and if they can't be read. */
  group: GroupPaid | null;
  /**
   * A problem with the sale because of which no bill can be paid; null if there is none. Typed
   * amounts that don't add up to the total aren't reported here.
   */
  block: "changed" | "no-number" | "unreadable" | null;
  /**
   * The amount that the guest of a bill pays now; 0 if the bill is already paid or can't be paid
   * now.
   */
  dueOf: (partIndex: number) => number;
  pay: (partIndex: number) => void;
};

/** Splits an order into several bills, and keeps track of which ones are paid. */
export function useSplitBill(params: SplitBillParams): SplitBill {
  const { items } = params;
  const lines = useMemo(() => toSplittableLines(items), [items]);
  const [chosen, setChosen] = useState<{ split: Split; isBegun: boolean } | null>(null);
  const offered = offeredMethods(shownTabs(usePaySettings().switchedOff), useWallets());
  const defaultMethod = offered[0] ?? "Tunai";
  const salesNum = useSalesNum(params.salesNum, lines.length > 0);
  const settings = useTillSettings();
  useFocusEffect(useCallback(() => void refreshTillSettings(), []));

  const number = salesNum ?? "";
  const read = useCallback(async () => {
    const order = { ...params, items: lines, salesNum: number };
    const { state } = await prepareSaleOfBill(readPayBill(order));
    return { group: await getGroupPaid(number), state };
  }, [number, lines, params]);
  const { data, hasFailed } = useFreshData(read);
  const { group = null, state } = data ?? {};
  const hasChanged = state === "changed";

  const order = calculateSplitOrder(
    lines,
    params,
    settings,
    hasChanged ? 0 : (group?.grandTotal ?? 0),
  );
  const payments = group ?? { visits: [], fullyPaid: false };
  // The cashier may change the split before the payments are loaded. `isBegun` is then false, and
  // the payments are taken into account later.
  const choose = (next: Split) => setChosen({ split: next, isBegun: group !== null });
  const chosenSplit = chosen?.split ?? startSplit(2, lines, "perItem");
  const { methods, ...parts } = chosen?.isBegun
    ? chosenSplit
    : continueSplit(order, chosenSplit, payments);
  const split = {
    ...parts,
    methods: methods.map((method) => (offered.includes(method) ? method : defaultMethod)),
  };
  const { amounts, isPaid } = findParts(order, split, payments);
  const isExact =
    split.mode !== "nominal" || amounts.reduce((sum, each) => sum + each, 0) === order.total;
  const findBlock = () => {
    if (hasChanged) return "changed";
    if (salesNum === "") return "no-number";
    return hasFailed && !group ? "unreadable" : null;
  };
  const block = findBlock();
  const amountLeft = Math.max(0, order.total - (group?.paidTotal ?? 0));
  const canPay = group !== null && number !== "" && block === null && isExact;
  const dueOf = (partIndex: number) =>
    canPay && !isPaid[partIndex] ? Math.min(amounts[partIndex] ?? 0, amountLeft) : 0;
  // Skips bills with an amount of 0, such as those without dishes.
  const isDue = (partIndex: number) => !isPaid[partIndex] && (amounts[partIndex] ?? 0) > 0;
  const first = amounts.findIndex((_, partIndex) => isDue(partIndex));

  return {
    order,
    split,
    offered,
    setSplit: (next) => {
      // The first bill may stand for payments that were made before the split. Its amount isn't
      // kept.
      const first = split.earlier > 0 ? 1 : 0;
      const paidAmountOf = (amount: number, partIndex: number) =>
        isPaid[partIndex] && partIndex >= first ? amount : undefined;
      choose({ ...next, kept: amounts.map(paidAmountOf) });
    },
    splitAnew: (next) => choose(continueSplit(order, next, payments)),
    amounts,
    isPaid,
    group,
    block,
    dueOf,
    shares: shareByItem(order, split),
    next: first >= 0 ? first : isPaid.indexOf(false),
    pay: (partIndex) => {
      const total = dueOf(partIndex);
      const method = split.methods[partIndex];
      if (total === 0 || !method) return;
      openRoute("Pay", toPartPayParams(params, order, { total, method, salesNum: number }));
    },
  };
}

/**
 * The order's number: the given one, or a new one if `isNeeded`. null until the new one is known,
 * and if none is needed. Empty if the device can't issue one.
 */
function useSalesNum(givenNumber = "", isNeeded: boolean): string | null {
  const [drawnNumber, setDrawnNumber] = useState<string | null>(null);
  const knownNumber = givenNumber.trim();
  const isMissing = knownNumber === "" && isNeeded;
  useEffect(() => {
    if (!isMissing) return;
    return whenLoaded(drawSalesNum(), (salesNum) => {
      setDrawnNumber(salesNum);
      // Gives the open bill the same number. Otherwise the cashier could charge the whole bill
      // again.
      changeOpenBill((open) => (open.salesNum ? open : { ...open, salesNum }));
    });
  }, [isMissing]);
  return knownNumber || drawnNumber;
}

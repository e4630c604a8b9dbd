import { useCallback, useEffect, useState } from "react";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { getSession } from "../../session/session";
import { loadSaleForDishVoid } from "../../shop/voids/loadSaleForDishVoid";
import { planRefundsWithVoucher, type RefundPart } from "../../shop/voids/refunds";
import type { ChosenSale } from "../../shop/voids/saleToVoid";
import {
  type DishToVoid,
  listVoidableDishes,
  listVoidedLines,
  planVoid,
} from "../../shop/voids/voidPlan";
import { persistVoid } from "../../shop/voids/voidSale";
import { requireAccess } from "../../staff/access/accessRules";
import { onPulled } from "../../sync/pull/pullMaster";
import { useBusy } from "../../ui/useBusy";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { isRefundUnchanged, usePullBeforeRefund } from "./usePullBeforeRefund";

export const CANCEL_ACCESS_KEY = "order.cancel";

type VoidResult = {
  /** The sale's total before the void. `left`: its total after the void. */
  before: number;
  left: number;
  voided: number;
  back: readonly RefundPart[];
  lines: ReturnType<typeof listVoidedLines>;
  reason: string;
};

/**
 * Holds a sale and how many pieces of each dish are to be voided. `ask` opens the approval, and
 * `voidNow` stores the void.
 */
export function useDishVoid({ salesNum, soldAt }: ChosenSale, reason: string) {
  const { t } = useLang();
  const salePull = usePullBeforeRefund(salesNum);
  const load = useCallback(
    () => salePull.then(() => loadSaleForDishVoid(salesNum, soldAt)),
    [salePull, salesNum, soldAt],
  );
  const { data, hasFailed: isUnreadable, readAgain } = useFreshData(load);
  useEffect(() => onPulled(readAgain), [readAgain]);
  const [chosen, setChosen] = useState<Readonly<Record<string, number>>>({});
  const [done, setDone] = useState<VoidResult | null>(null);
  const [warning, setWarning] = useState("");
  const [hasFailed, setHasFailed] = useState(false);
  const [isApproving, setIsApproving] = useState(false);
  const [isBusy, run] = useBusy();

  const sale = data?.sale ?? null;
  // A sale that was voided as a whole still has its lines.
  const dishes = sale && sale.status !== "void" ? listVoidableDishes(sale.lines) : [];
  const countOf = ({ id, qty }: DishToVoid) => Math.min(qty, chosen[id] ?? 0);
  const pieces = dishes.map((dish) => ({ id: dish.id, qty: countOf(dish) }));
  const picked = pieces.filter(({ qty }) => qty > 0);
  const plan = sale && planVoid(sale, picked);

  const ask = () =>
    run(async () => {
      setWarning("");
      setHasFailed(false);
      const session = getSession();
      const user = session?.userId || session?.username || "";
      const access = await requireAccess(user, CANCEL_ACCESS_KEY).catch(() => null);
      if (access && !access.ok)
        setWarning(fillPlaceholders(t("void_need_pin"), { r: access.reason }));
      setIsApproving(true);
    });

  const voidNow = (approver: string) =>
    run(async () => {
      setIsApproving(false);
      setWarning("");
      if (!sale || !plan) return;
      const { ok } = await persistVoid(salesNum, picked, reason, approver || undefined, soldAt);
      setHasFailed(!ok);
      if (ok) {
        setDone({ ...figures, lines: listVoidedLines(sale, plan), reason });
        setChosen({});
      }
      readAgain();
    });

  const figures = {
    before: sale?.total ?? 0,
    voided: plan?.removed ?? 0,
    left: plan?.newTotal ?? 0,
    back: sale && plan ? planRefundsWithVoucher(sale, plan) : [],
  };
  // The result of the last void is shown until other dishes are chosen.
  const last = picked.length === 0 ? done : null;
  return {
    isLoaded: data !== null,
    isUnreadable,
    sale,
    rest: data?.rest ?? null,
    last,
    figures: last ?? figures,
    total: figures.before,
    pickedCount: picked.length,
    warning,
    hasFailed,
    isBusy,
    isApproving,
    ask,
    voidNow,
    dishes: dishes.map((dish) => ({
      id: dish.id,
      name: dish.name,
      qty: dish.qty,
      chosen: countOf(dish),
      /** By how much the sale's total falls if one piece is voided. */
      worth: sale ? planVoid(sale, [{ id: dish.id, qty: 1 }]).removed : 0,
    })),
    choose: (id: string, qty: number) => setChosen((current) => ({ ...current, [id]: qty })),
    isUnchanged: () => isRefundUnchanged(figures.back, { salesNum, soldAt }, picked),
    stopAsking: () => {
      setIsApproving(false);
      readAgain();
    },
  };
}

export type DishVoidState = ReturnType<typeof useDishVoid>;

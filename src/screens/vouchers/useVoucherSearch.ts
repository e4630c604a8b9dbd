import { useEffect, useRef, useState } from "react";
import { tr } from "../../base/i18n/lookup";
import { createStillOpenCheck } from "../../shop/orders/openBill";
import type { AppliedVoucher } from "../../shop/vouchers/appliedVoucher";
import {
  claimVoucher,
  releasePartnerVoucher,
  releaseUnusedClaim,
} from "../../shop/vouchers/voucherClaims";
import type { VoucherEntry } from "../../shop/vouchers/voucherList";
import {
  searchVoucher,
  type VoucherLookupResult,
  type VoucherMessage,
} from "../../shop/vouchers/voucherSearch";
import { useBusy } from "../../ui/useBusy";

/**
 * Looks up a typed voucher code. An online voucher or a partner's voucher can then be claimed, so
 * that only this guest can use it. `list`: the vouchers that the screen lists. Without `isOnline`,
 * only these are found.
 */
export function useVoucherSearch(
  list: readonly VoucherEntry[],
  isOnline: boolean,
  /** Applies the voucher to the bill. Returns false if the bill is no longer open. */
  onClaimed: (voucher: AppliedVoucher) => boolean,
) {
  const [text, setText] = useState("");
  const [filter, setFilter] = useState("");
  const [news, setNews] = useState<VoucherMessage | null>(null);
  const [result, setResult] = useState<VoucherLookupResult | null>(null);
  const [isBusy, run] = useBusy();
  const latest = useRef("");
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const forget = () => {
    setNews(null);
    setResult(null);
  };
  const type = (typed: string) => {
    latest.current = typed;
    setText(typed);
    setFilter(typed);
    forget();
  };
  /** Calls `show` only if the field still has the code that was checked. */
  const unlessRetyped = (show: () => void) => {
    if (latest.current === text) show();
  };

  const check = () =>
    run(async () => {
      setResult(null);
      setNews({ tone: "amber", text: tr("vou_checking") });
      const found = await searchVoucher(text, list, isOnline);
      unlessRetyped(() => {
        setNews(found.news);
        setResult(found.result ?? null);
        if (found.result?.source === "local") setFilter(found.result.kode);
      });
    });

  const claim = (claimed: VoucherLookupResult) =>
    run(async () => {
      const isServed = createStillOpenCheck();
      const { voucher, mayBeUsed, news: told } = await claimVoucher(claimed);
      unlessRetyped(() => {
        setNews(told);
        if (mayBeUsed) setResult({ ...claimed, mayBeUsed });
      });
      // Releases a partner's voucher that was claimed but can't be put on its bill any more. If the
      // partner's answer is missing, the voucher may be claimed, too. It is then released only if
      // this screen has closed by now, because otherwise the cashier can try again.
      const isLost = voucher ? !(isServed() && onClaimed(voucher)) : mayBeUsed && !isOpen.current;
      if (isLost) await releaseUnusedClaim(claimed);
    });

  const drop = () =>
    run(async () => {
      const isOwed = result?.source === "external" && result.mayBeUsed;
      const told = isOwed ? await releasePartnerVoucher(result) : null;
      unlessRetyped(() => {
        setResult(null);
        setNews(told);
      });
    });

  return { text, type, filter, news, setNews, result, forget, isBusy, check, claim, drop };
}

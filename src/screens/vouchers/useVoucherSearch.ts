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
  const latestText = useRef("");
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
    latestText.current = typed;
    setText(typed);
    setFilter(typed);
    forget();
  };
  /** Calls `show` only if the field still has the code that was checked. */
  const showIfUnchanged = (show: () => void) => {
    if (latestText.current === text) show();
  };

  const check = () =>
    run(async () => {
      setResult(null);
      setNews({ tone: "amber", text: tr("vou_checking") });
      const found = await searchVoucher(text, list, isOnline);
      showIfUnchanged(() => {
        setNews(found.news);
        setResult(found.result ?? null);
        if (found.result?.source === "local") setFilter(found.result.kode);
      });
    });

  const claim = (claimed: VoucherLookupResult) =>
    run(async () => {
      const isBillOpen = createStillOpenCheck();
      const { voucher, mayBeUsed, news: message } = await claimVoucher(claimed);
      showIfUnchanged(() => {
        setNews(message);
        if (mayBeUsed) setResult({ ...claimed, mayBeUsed });
      });
      // Releases a partner's voucher that was claimed but can't be put on its bill any more. If the
      // partner's answer is missing, the voucher may be claimed, too. It is then released only if
      // this screen has closed by now, because otherwise the cashier can try again.
      const isUnused = voucher
        ? !(isBillOpen() && onClaimed(voucher))
        : mayBeUsed && !isOpen.current;
      if (isUnused) await releaseUnusedClaim(claimed);
    });

  const drop = () =>
    run(async () => {
      const isReleaseNeeded = result?.source === "external" && result.mayBeUsed;
      const message = isReleaseNeeded ? await releasePartnerVoucher(result) : null;
      showIfUnchanged(() => {
        setResult(null);
        setNews(message);
      });
    });

  return { text, type, filter, news, setNews, result, forget, isBusy, check, claim, drop };
}

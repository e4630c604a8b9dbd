import { useCallback, useEffect, useRef, useState } from "react";
import { mergeInOldOrder } from "../../base/mergeInOldOrder";
import {
  fetchVouchers,
  loadVouchersFromSqlite,
  type VoucherEntry,
  withClaimedVouchers,
} from "../../shop/vouchers/voucherList";
import { persistVoucherOp, type VoucherOp } from "../../shop/vouchers/voucherOperations";
import type { VoucherStatus } from "../../shop/vouchers/voucherStatus";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";

type Vouchers = {
  /** null until the vouchers are loaded. */
  list: readonly VoucherEntry[] | null;
  /**
   * The `voucherKey` of the voucher whose change is being sent to the backend; null if none is.
   * Only one can be changed at a time.
   */
  busyKey: string | null;
  lock: (entry: VoucherEntry) => void;
  unlock: (entry: VoucherEntry) => void;
  /** Uses the voucher for the open bill. Call it after a supervisor has approved. */
  burn: (entry: VoucherEntry) => void;
  /**
   * The voucher that was used for the open bill since this screen was opened. null if there is
   * none, and while the use is still being sent.
   */
  applied: VoucherEntry | null;
  /** Gives the used voucher back. Resolves when that is done. */
  giveUp: () => Promise<void>;
  /**
   * Returns the voucher that must be put on the bill if the screen closes now; null if there is
   * none. The backend may not have confirmed its use yet.
   */
  toHandOver: () => VoucherEntry | null;
};

/**
 * Identifies a voucher. The id alone isn't enough, because the backend can give several codes the
 * same id.
 */
export const voucherKey = ({ id, kode }: VoucherEntry) => `${id} ${kode}`;

const STATUS_AFTER: Readonly<Record<Exclude<VoucherOp, "validate">, VoucherStatus>> = {
  lock: "terkunci",
  unlock: "tersedia",
  burn: "terpakai",
};

/** Lists the vouchers, and locks, uses and releases them. */
export function useVouchers(): Vouchers {
  const { lang } = useLang();
  const [entries, setEntries] = useState<readonly VoucherEntry[] | null>(null);
  // Stored apart from the list. Otherwise a list that was requested before a change would undo it.
  const [changes, setChanges] = useState<Readonly<Record<string, VoucherStatus>>>({});
  const [isBusy, run] = useBusy();
  const [changedKey, setChangedKey] = useState("");
  const [applied, setApplied] = useState<VoucherEntry | null>(null);
  const usedVoucher = useRef<VoucherEntry | null>(null);

  useEffect(() => {
    let isShown = true;
    const show = (list: readonly VoucherEntry[]) => {
      if (isShown) setEntries((before) => mergeInOldOrder(before ?? [], list, voucherKey));
    };
    const load = async () => {
      const stored = await loadVouchersFromSqlite(lang).catch(() => []);
      show(stored);
      const pulled = await fetchVouchers(lang, stored);
      if (pulled) show(withClaimedVouchers(pulled, stored));
    };
    void load();
    return () => {
      isShown = false;
    };
  }, [lang]);

  const sendOperation = useCallback(async (op: keyof typeof STATUS_AFTER, entry: VoucherEntry) => {
    await persistVoucherOp(op, entry);
    setChanges((all) => ({ ...all, [voucherKey(entry)]: STATUS_AFTER[op] }));
  }, []);
  const change = (op: keyof typeof STATUS_AFTER, entry: VoucherEntry) =>
    run(() => {
      setChangedKey(voucherKey(entry));
      return sendOperation(op, entry);
    });

  return {
    list:
      entries?.map((entry) => ({ ...entry, status: changes[voucherKey(entry)] ?? entry.status })) ??
      null,
    busyKey: isBusy ? changedKey : null,
    lock: (entry) => void change("lock", entry),
    unlock: (entry) => void change("unlock", entry),
    burn: (entry) =>
      void run(async () => {
        const previous = usedVoucher.current;
        usedVoucher.current = entry;
        setChangedKey(voucherKey(entry));
        await sendOperation("burn", entry);
        setApplied(entry);
        // A bill can only have one voucher, so the former one is given back.
        if (previous) void sendOperation("unlock", previous);
      }),
    applied,
    giveUp: async () => {
      if (usedVoucher.current) await sendOperation("unlock", usedVoucher.current);
      usedVoucher.current = null;
      setApplied(null);
    },
    toHandOver: () => usedVoucher.current,
  };
}

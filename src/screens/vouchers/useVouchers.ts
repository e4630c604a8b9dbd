import { useCallback, useEffect, useRef, useState } from "react";
import { keepPlaces } from "../../base/keepPlaces";
import {
  fetchVouchers,
  loadVouchersFromSqlite,
  type VoucherEntry,
  withClaimed,
} from "../../shop/vouchers/voucherList";
import { persistVoucherOp, type VoucherOp } from "../../shop/vouchers/voucherOperations";
import type { VoucherStatus } from "../../shop/vouchers/voucherStatus";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";

type Vouchers = {
  /** null while the device is being asked. */
  list: readonly VoucherEntry[] | null;
  /** Whose change is on its way to the backend; one at a time. */
  busyId: string | null;
  lock: (entry: VoucherEntry) => void;
  unlock: (entry: VoucherEntry) => void;
  /** A manager has agreed. */
  burn: (entry: VoucherEntry) => void;
  /** What was burned for the open bill. */
  applied: VoucherEntry | null;
  /** Resolves when the burned voucher has been given back. */
  giveUp: () => Promise<void>;
  /** What the bill has to get when the screen closes now, also while it is still being burned. */
  toHandOver: () => VoucherEntry | null;
};

/** The merchant may give several codes under one id. */
const nameOf = ({ id, kode }: VoucherEntry) => `${id} ${kode}`;

const AFTER: Readonly<Record<Exclude<VoucherOp, "validate">, VoucherStatus>> = {
  lock: "terkunci",
  unlock: "tersedia",
  burn: "terpakai",
};

/** The vouchers of one visit, and what is done with them. */
export function useVouchers(): Vouchers {
  const { lang } = useLang();
  const [entries, setEntries] = useState<readonly VoucherEntry[] | null>(null);
  // Kept apart: the merchant's list may have been asked for before.
  const [changes, setChanges] = useState<Readonly<Record<string, VoucherStatus>>>({});
  const [isBusy, run] = useBusy();
  const [changedId, setChangedId] = useState("");
  const [applied, setApplied] = useState<VoucherEntry | null>(null);
  const burned = useRef<VoucherEntry | null>(null);

  useEffect(() => {
    let isShown = true;
    const show = (list: readonly VoucherEntry[]) => {
      if (isShown) setEntries((before) => keepPlaces(before ?? [], list, nameOf));
    };
    const load = async () => {
      const stored = await loadVouchersFromSqlite(lang).catch(() => []);
      show(stored);
      const pulled = await fetchVouchers(lang, stored);
      if (pulled) show(withClaimed(pulled, stored));
    };
    void load();
    return () => {
      isShown = false;
    };
  }, [lang]);

  const tell = useCallback(async (op: keyof typeof AFTER, entry: VoucherEntry) => {
    await persistVoucherOp(op, entry);
    setChanges((all) => ({ ...all, [entry.id]: AFTER[op] }));
  }, []);
  const change = (op: keyof typeof AFTER, entry: VoucherEntry) =>
    run(() => {
      setChangedId(entry.id);
      return tell(op, entry);
    });

  return {
    list:
      entries?.map((entry) => ({ ...entry, status: changes[entry.id] ?? entry.status })) ?? null,
    busyId: isBusy ? changedId : null,
    lock: (entry) => void change("lock", entry),
    unlock: (entry) => void change("unlock", entry),
    burn: (entry) =>
      void run(async () => {
        const former = burned.current;
        burned.current = entry;
        setChangedId(entry.id);
        await tell("burn", entry);
        setApplied(entry);
        // A bill has one voucher.
        if (former) void tell("unlock", former);
      }),
    applied,
    giveUp: async () => {
      if (burned.current) await tell("unlock", burned.current);
      burned.current = null;
      setApplied(null);
    },
    toHandOver: () => burned.current,
  };
}

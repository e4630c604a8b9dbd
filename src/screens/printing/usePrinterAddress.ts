import { useLayoutEffect, useRef, useState } from "react";

export type AddressDraft = {
  text: string;
  type: (text: string) => void;
  /** Saves the typed address and returns it. */
  save: () => string;
};

/**
 * Holds a printer's address while it is edited. It is saved when the field loses the focus, when a
 * button needs it, and when the screen closes.
 */
export function usePrinterAddress(address: string, onSave: (text: string) => void): AddressDraft {
  // If another address was saved meanwhile, for example that of a found printer, the typed text no
  // longer counts.
  const [draft, setDraft] = useState({ of: address, text: address });
  const text = draft.of === address ? draft.text : address;
  const save = () => {
    const typed = text.trim();
    if (typed !== address) onSave(typed);
    return typed;
  };
  // On Android, a field doesn't report that it loses the focus when its screen closes.
  const latestSave = useRef(save);
  latestSave.current = save;
  useLayoutEffect(() => () => void latestSave.current(), []);
  return { text, type: (next) => setDraft({ of: address, text: next }), save };
}

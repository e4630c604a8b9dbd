import { useLayoutEffect, useRef, useState } from "react";

export type AddressDraft = {
  text: string;
  type: (text: string) => void;
  /** Gives what counts from now on. */
  save: () => string;
};

/** What is being typed counts when the typing ends, or when a button needs it. */
export function useAddress(address: string, onSave: (text: string) => void): AddressDraft {
  // A found printer may replace the address meanwhile, and then what was typed for the old one.
  const [draft, setDraft] = useState({ of: address, text: address });
  const text = draft.of === address ? draft.text : address;
  const save = () => {
    const typed = text.trim();
    if (typed !== address) onSave(typed);
    return typed;
  };
  // Android tells a field nothing when its screen closes.
  const saveLast = useRef(save);
  saveLast.current = save;
  useLayoutEffect(() => () => void saveLast.current(), []);
  return { text, type: (next) => setDraft({ of: address, text: next }), save };
}

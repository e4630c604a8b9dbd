import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useRef } from "react";
import { appAlert } from "../../base/alerts";
import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";
import { readTypedAmount } from "../../base/money/typedAmount";
import { rp } from "../../ui/theme";
import { useStateFor } from "../../ui/useStateFor";

export type AmountDraft = {
  /** What stands in an editor's amount, and outlives a turn of the tablet; null until somebody types. */
  typed: string | null;
  /** What the cashier knows not to count. */
  told: string | null;
};

export type LineEditor = {
  /** The dish whose editor is open; empty without one. */
  editing: string;
  draft: AmountDraft;
  /** Opens a dish's editor, or closes it. */
  toggle: (id: string) => void;
  /** After its amount was saved. */
  close: () => void;
};

const open = (id: string) => ({ id, draft: { typed: null, told: null } as AmountDraft });

const CLOSED = open("");

/**
 * The one editor that is open in an order. Only its "Save" takes the amount: whoever leaves it in another way reads
 * that it doesn't count. `findSaved` tells what the order has; nothing for a dish that is charged no more.
 */
export function useLineEditor(
  order: unknown,
  findSaved: (id: string) => { name: string; amount: number } | undefined,
): LineEditor {
  const [{ id: editing, draft }, setOpened] = useStateFor(order, CLOSED);

  const tellUnsaved = () => {
    if (draft.typed === null || draft.typed === draft.told) return;
    draft.told = draft.typed;
    const saved = findSaved(editing);
    const amount = readTypedAmount(draft.typed);
    if (saved && amount !== saved.amount) {
      appAlert(saved.name, fill(tr("amountNotSaved"), { a: rp(amount) }));
    }
  };
  // Otherwise it would stand open again when the dish is ordered once more.
  if (editing && !findSaved(editing)) setOpened(CLOSED);
  const latest = useRef(tellUnsaved);
  latest.current = tellUnsaved;
  useFocusEffect(useCallback(() => () => latest.current(), []));

  return {
    editing,
    draft,
    toggle: useCallback(
      (id) => {
        latest.current();
        setOpened((now) => (now.id === id ? CLOSED : open(id)));
      },
      [setOpened],
    ),
    close: useCallback(() => setOpened(CLOSED), [setOpened]),
  };
}

import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useRef } from "react";
import { appAlert } from "../../base/alerts";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { readTypedAmount } from "../../base/money/typedAmount";
import { hideKeyboardOr } from "../../ui/AboveKeyboard";
import { rp } from "../../ui/theme";
import { useStateFor } from "../../ui/useStateFor";

export type AmountDraft = {
  /**
   * The amount that is typed in the editor; null until somebody types. It survives a rotation of
   * the tablet.
   */
  typed: string | null;
  /** The last typed amount for which an alert has said that it isn't saved. */
  told: string | null;
};

export type LineEditor = {
  /** The key of the line whose editor is open; empty if none is open. */
  editing: string;
  draft: AmountDraft;
  /** Opens a line's editor, or closes it if it is open. */
  toggle: (id: string) => void;
  /**
   * Closes the editor without a warning about an unsaved amount. Call it after the amount was
   * saved.
   */
  close: () => void;
};

const createEditor = (id: string) => ({ id, draft: { typed: null, told: null } as AmountDraft });

const CLOSED = createEditor("");

/**
 * Manages the editors of an order's lines; only one is open at a time. A typed amount counts only
 * after "Save". If the cashier leaves the editor with an unsaved amount, an alert says so. `order`:
 * the editor closes if this changes. `findSaved`: returns the saved name and amount of a line, or
 * undefined if it is voided or removed.
 */
export function useLineEditor(
  order: unknown,
  findSaved: (id: string) => { name: string; amount: number } | undefined,
): LineEditor {
  const [{ id: editing, draft }, setOpened] = useStateFor(order, CLOSED);

  const findUnsaved = () => {
    const saved = findSaved(editing);
    if (draft.typed === null || !saved) return null;
    const amount = readTypedAmount(draft.typed);
    return amount === saved.amount ? null : { name: saved.name, amount };
  };
  const warnAboutUnsaved = () => {
    const unsaved = findUnsaved();
    if (!unsaved || draft.typed === draft.told) return;
    draft.told = draft.typed;
    appAlert(unsaved.name, fillPlaceholders(tr("amountNotSaved"), { a: rp(unsaved.amount) }));
  };
  // Closes the editor of a removed line. Otherwise it would be open again if the dish is ordered
  // once more.
  if (editing && !findSaved(editing)) setOpened(CLOSED);
  const toggle = (id: string) =>
    hideKeyboardOr(() => {
      warnAboutUnsaved();
      setOpened((current) => (current.id === id ? CLOSED : createEditor(id)));
    }, findUnsaved() !== null);
  const latest = useRef({ toggle, warnAboutUnsaved });
  latest.current = { toggle, warnAboutUnsaved };
  useFocusEffect(useCallback(() => () => latest.current.warnAboutUnsaved(), []));

  return {
    editing,
    draft,
    toggle: useCallback((id) => latest.current.toggle(id), []),
    close: useCallback(() => setOpened(CLOSED), [setOpened]),
  };
}

import { useCallback, useState } from "react";
import type { TextKey } from "../../base/i18n/lookup";
import { readNumber } from "../../base/reading";
import { type BookingRecord, TODAY } from "../../shop/bookings/bookingRecord";
import {
  type BookingDraft,
  checkDraft,
  createBooking,
  updateBooking,
} from "../../shop/bookings/bookings";
import { type BookingTable, smallestFit } from "../../shop/bookings/bookingTables";
import { isSameTable } from "../../shop/tables/tableNumbers";
import { useBusy } from "../../ui/useBusy";
import { confirmBookingClash } from "./confirmBookingClash";

type FormState = BookingDraft & {
  /** The id of the booking that is edited; empty for a new one. */
  id: string;
  tableChosenBy: "nobody" | "guests" | "hand";
  hasChanged: boolean;
};

const EMPTY_FORM: FormState = {
  id: "",
  name: "",
  phone: "",
  guests: "",
  time: "",
  note: "",
  table: "",
  date: TODAY,
  tableChosenBy: "nobody",
  hasChanged: false,
};

export type BookingForm = {
  draft: BookingDraft;
  /** The id of the booking that is edited; empty for a new one. */
  editedId: string;
  /** Whether the user has changed anything since the form was opened or saved. */
  hasChanged: boolean;
  tables: readonly BookingTable[];
  /** True if the table was chosen automatically, by the number of guests. */
  isTableFitted: boolean;
  /** Why the booking couldn't be saved; null if there is no problem. */
  warning: TextKey | null;
  /**
   * The name in the booking that was just saved; empty before that, and once the form is changed
   * again.
   */
  saved: string;
  change: (part: Partial<BookingDraft>) => void;
  setGuests: (guests: string) => void;
  chooseTable: (table: string) => void;
  edit: (booking: BookingRecord) => void;
  reset: () => void;
  save: () => void;
};

/** The form that makes a booking or edits one. */
export function useBookingForm(
  branchId: string,
  tables: readonly BookingTable[],
  onSaved: () => void,
): BookingForm {
  const [form, setForm] = useState(EMPTY_FORM);
  const [warning, setWarning] = useState<TextKey | null>(null);
  const [saved, setSaved] = useState("");
  const [, run] = useBusy();

  const { id, tableChosenBy, hasChanged, ...typed } = form;
  const table = tables.find(({ no }) => isSameTable(no, typed.table));
  // A booking keeps its table if the merchant has renamed or deleted that.
  const otherTable = id ? typed.table : tables[0]?.no;
  const draft = { ...typed, table: table?.no ?? otherTable ?? "" };

  const change = (part: Partial<FormState>) => {
    setWarning(null);
    setSaved("");
    setForm((current) => ({ ...current, ...part, hasChanged: true }));
  };
  const begin = useCallback((next: FormState) => {
    setWarning(null);
    setSaved("");
    setForm(next);
  }, []);
  const edit = useCallback(
    ({ id, name, phone, tamu, note, date, day, time, table }: BookingRecord) =>
      begin({
        id,
        name,
        date,
        day,
        time,
        guests: String(tamu),
        tableChosenBy: "hand",
        hasChanged: false,
        phone: withoutDash(phone),
        note: withoutDash(note),
        table,
      }),
    [begin],
  );

  const save = () =>
    run(async () => {
      const problem = checkDraft(branchId, draft, tables);
      setWarning(problem);
      if (problem) return;
      try {
        if (!(await confirmBookingClash(branchId, draft, id))) return;
        await (id ? updateBooking(branchId, id, draft) : createBooking(branchId, draft));
      } catch {
        return setWarning("shift_db_error");
      }
      // Keeps the day and table after a new booking: the next caller often books for the same day.
      setForm(({ date, table, tableChosenBy }) =>
        id ? EMPTY_FORM : { ...EMPTY_FORM, date, table, tableChosenBy },
      );
      setSaved(draft.name.trim());
      onSaved();
    });

  return {
    draft,
    tables,
    warning,
    saved,
    change,
    edit,
    save,
    editedId: id,
    hasChanged,
    isTableFitted: tableChosenBy === "guests",
    setGuests: (guests) => {
      const count = readNumber(guests);
      const fittingTable =
        tableChosenBy !== "hand" && count > 0 ? smallestFit(tables, count) : undefined;
      change({ guests, ...(fittingTable && { table: fittingTable.no, tableChosenBy: "guests" }) });
    },
    chooseTable: (no) => change({ table: no, tableChosenBy: "hand" }),
    reset: () => begin(EMPTY_FORM),
  };
}

const withoutDash = (text: string) => (text === "-" ? "" : text);

import { useState } from "react";
import { readTypedAmount } from "../../base/money/typedAmount";
import { openShift } from "../../shop/shifts/openShift";
import type { ShiftRefusal } from "../../shop/shifts/shiftPin";
import { useBusy } from "../../ui/useBusy";
import { useRequestSignal } from "../../ui/useRequestSignal";
import { startNewOrder } from "../navigation";
import { useShiftPinRule } from "./useShiftPinRule";

export type ShiftOpeningForm = ReturnType<typeof useShiftOpening>;

/** Opens a shift with the counted float. `isAbsent`: the signed-in user hasn't clocked in today. */
export function useShiftOpening(isAbsent: boolean) {
  const [typed, setTyped] = useState("");
  const [note, setNote] = useState("");
  const [isAsking, setIsAsking] = useState(false);
  const [refusal, setRefusal] = useState<ShiftRefusal | null>(null);
  const { asksSupervisor, isCutOff, noteRefusal } = useShiftPinRule();
  const [busy, run] = useBusy();
  const nextSignal = useRequestSignal();
  const amount = readTypedAmount(typed);
  // A supervisor's PIN opens the shift for the signed-in user, who must have clocked in for that.
  const isHeldUp = asksSupervisor && isAbsent;

  const confirm = (pin: string) =>
    run(async () => {
      setRefusal(null);
      const signal = nextSignal();
      const isWanted = () => !signal.aborted;
      const result = await openShift({ pin, isWanted, openingCash: amount, note });
      if (!result.ok) {
        if (!isWanted()) return;
        noteRefusal(result);
        if (result.needsAttendance) setIsAsking(false);
        return setRefusal(result);
      }
      setIsAsking(false);
      startNewOrder();
    });

  return {
    typed,
    setTyped,
    amount,
    note,
    setNote,
    isHeldUp,
    mustClockIn: isHeldUp || refusal?.needsAttendance === true,
    /** Why the last attempt has failed; empty if none has. */
    message: refusal?.message ?? "",
    forgetRefusal: () => setRefusal(null),
    asksSupervisor,
    isCutOff,
    isAsking,
    askPin: () => {
      setRefusal(null);
      setIsAsking(true);
    },
    stopAsking: () => {
      nextSignal();
      setIsAsking(false);
    },
    busy,
    confirm,
  };
}

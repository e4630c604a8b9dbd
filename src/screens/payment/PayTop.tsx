import { useState } from "react";
import { fill } from "../../base/i18n/fill";
import { NoticeBand } from "../../ui/NoticeBand";
import { rp } from "../../ui/theme";
import type { Connectivity } from "../../ui/useConnectivity";
import { useLang } from "../../ui/useLang";
import { useSettled } from "../../ui/useSettled";
import { useSystemBack } from "../../ui/useSystemBack";
import { goBack } from "../navigation";
import { LeaveBar } from "./LeaveBar";
import { PayHeader } from "./PayHeader";
import type { Pay } from "./usePay";

type PayTopProps = { pay: Pay; connectivity: Connectivity };

/**
 * The payment screen's header with its Back button. Back does nothing while a payment is being
 * made, because the bill could otherwise be paid twice. If money was already taken, it asks before
 * it discards the payment.
 */
export function PayTop({ pay, connectivity }: PayTopProps) {
  const { t } = useLang();
  const { isBusy, waitsFor, amounts } = pay;
  const [isAsked, setIsAsked] = useState(false);
  // Shows a message only if the payment takes long. Most are finished before anybody could read it.
  const isSlow = useSettled(isBusy, false) && isBusy;
  const taken = amounts.collected + amounts.change;
  const hasTaken = taken > 0;
  const back = () => {
    if (isBusy) return;
    if (hasTaken) setIsAsked(true);
    else leave();
  };
  // Deletes the payments taken so far, because the guests have got their money back. Then closes
  // the screen.
  const leave = () =>
    pay.begin("storing", async () => {
      await pay.forget();
      goBack();
    });
  useSystemBack(back);
  return (
    <>
      <PayHeader connectivity={connectivity} onBack={back} />
      {isSlow ? <NoticeBand isFlat text={t(`pay_wait_${waitsFor}`)} /> : null}
      {isAsked && hasTaken && !isBusy ? (
        <LeaveBar
          text={fill(t("pay_leave_taken"), { s: rp(taken) })}
          onStay={() => setIsAsked(false)}
          onLeave={leave}
        />
      ) : null}
    </>
  );
}

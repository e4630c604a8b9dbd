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
 * The way back from a bill that is being paid. It is closed while a payment is on its way, or the same bill could
 * be paid once more, and it asks before it forgets what was taken.
 */
export function PayTop({ pay, connectivity }: PayTopProps) {
  const { t } = useLang();
  const { isBusy, waitsFor, amounts } = pay;
  const [isAsked, setIsAsked] = useState(false);
  // Most payments are through before anybody could read it.
  const isSlow = useSettled(isBusy, false) && isBusy;
  const taken = amounts.collected + amounts.change;
  const hasTaken = taken > 0;
  const back = () => {
    if (isBusy) return;
    if (hasTaken) setIsAsked(true);
    else leave();
  };
  // The guests have got back what was taken.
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

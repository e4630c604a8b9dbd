import { useState } from "react";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { NoticeBand } from "../../ui/NoticeBand";
import { rp } from "../../ui/theme";
import type { Connectivity } from "../../ui/useConnectivity";
import { useIsSettled } from "../../ui/useIsSettled";
import { useLang } from "../../ui/useLang";
import { useSystemBack } from "../../ui/useSystemBack";
import { goBack } from "../navigation";
import { CancelPaymentBar } from "./CancelPaymentBar";
import { PayHeader } from "./PayHeader";
import type { OngoingPayment } from "./useOngoingPayment";

type PayHeaderWithBackProps = { pay: OngoingPayment; connectivity: Connectivity };

/**
 * The payment screen's header with its Back button. Back does nothing while a payment is being
 * made, because the bill could otherwise be paid twice. If money was already taken, the cashier is
 * asked before the payment is cancelled.
 */
export function PayHeaderWithBack({ pay, connectivity }: PayHeaderWithBackProps) {
  const { t } = useLang();
  const { isBusy, waitsFor, amounts } = pay;
  const [isAsked, setIsAsked] = useState(false);
  // Shows a message only if the payment takes long. Most payments are finished before anybody could
  // read it.
  const isSlow = useIsSettled(isBusy, false) && isBusy;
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
        <CancelPaymentBar
          text={fillPlaceholders(t("pay_leave_taken"), { s: rp(taken) })}
          onStay={() => setIsAsked(false)}
          onLeave={leave}
        />
      ) : null}
    </>
  );
}

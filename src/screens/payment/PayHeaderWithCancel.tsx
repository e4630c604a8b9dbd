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

type PayHeaderWithCancelProps = { pay: OngoingPayment; connectivity: Connectivity };

/**
 * The payment screen's header with its Back button. Back does nothing while a payment is being
 * made, because the bill could otherwise be paid twice. If money was already taken, the cashier is
 * asked before the payment is cancelled.
 */
export function PayHeaderWithCancel({ pay, connectivity }: PayHeaderWithCancelProps) {
  const { t } = useLang();
  const { isBusy, waitsFor, amounts } = pay;
  const [isConfirming, setIsConfirming] = useState(false);
  // Shows a message only if the payment takes long. Most payments are finished before anybody could
  // read it.
  const isSlow = useIsSettled(isBusy, false) && isBusy;
  const amountTaken = amounts.collected + amounts.change;
  const hasPayments = amountTaken > 0;
  const handleBack = () => {
    if (isBusy) return;
    if (hasPayments) setIsConfirming(true);
    else cancelPayment();
  };
  // Deletes the payments taken so far, because the guests have got their money back. Then closes
  // the screen.
  const cancelPayment = () =>
    pay.begin("storing", async () => {
      await pay.forget();
      goBack();
    });
  useSystemBack(handleBack);
  return (
    <>
      <PayHeader connectivity={connectivity} onBack={handleBack} />
      {isSlow ? <NoticeBand isFlat text={t(`pay_wait_${waitsFor}`)} /> : null}
      {isConfirming && hasPayments && !isBusy ? (
        <CancelPaymentBar
          text={fillPlaceholders(t("pay_leave_taken"), { s: rp(amountTaken) })}
          onStay={() => setIsConfirming(false)}
          onLeave={cancelPayment}
        />
      ) : null}
    </>
  );
}

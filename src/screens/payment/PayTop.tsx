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

/** The text table has no words for these. */
const ownTexts = {
  id: {
    photo: "Pembayaran menunggu foto bukti terunggah.",
    settings: "Pembayaran menunggu jawaban dari merchant.",
    balance: "Pembayaran menunggu saldo terbaru member.",
    storing: "Pembayaran sedang disimpan.",
    taken: "{s} sudah diterima untuk bill ini. Batalkan pembayaran ini?",
  },
  en: {
    photo: "The payment waits until its photo is uploaded.",
    settings: "The payment waits for the merchant's answer.",
    balance: "The payment waits for the member's latest balance.",
    storing: "The payment is being saved.",
    taken: "{s} has been taken for this bill. Cancel this payment?",
  },
};

type PayTopProps = { pay: Pay; connectivity: Connectivity };

/**
 * The way back from a bill that is being paid. It is closed while a payment is on its way, or the same bill could
 * be paid once more, and it asks before it forgets what was taken.
 */
export function PayTop({ pay, connectivity }: PayTopProps) {
  const { lang } = useLang();
  const { isBusy, waitsFor, amounts } = pay;
  const [isAsked, setIsAsked] = useState(false);
  // Most payments are through before anybody could read it.
  const isSlow = useSettled(isBusy, false) && isBusy;
  const hasTaken = amounts.collected > 0;
  const texts = ownTexts[lang];
  const back = () => {
    if (isBusy) return;
    if (hasTaken) setIsAsked(true);
    else goBack();
  };
  useSystemBack(back);
  return (
    <>
      <PayHeader connectivity={connectivity} onBack={back} />
      {isSlow ? <NoticeBand isFlat text={texts[waitsFor]} /> : null}
      {isAsked && hasTaken && !isBusy ? (
        <LeaveBar
          text={fill(texts.taken, { s: rp(amounts.collected) })}
          onStay={() => setIsAsked(false)}
          onLeave={goBack}
        />
      ) : null}
    </>
  );
}

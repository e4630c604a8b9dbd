import { useEffect, useState } from "react";
import { noteFailure } from "../../base/failures";
import { PAY_TABS } from "../../shop/payment/tenderChoices";
import type { PaymentTab } from "../../shop/posConfig/posBehavior";
import {
  getPosPromoGate,
  getRequirePaymentProof,
  isPayTabEnabled,
} from "../../shop/posConfig/posSettings";

export type PaySettings = {
  switchedOff: readonly PaymentTab[];
  takesVouchers: boolean;
  /** Nothing is paid without a photo. */
  needsProof: boolean;
};

/** What the merchant has set for payments, read once for each of them. */
export function usePaySettings(): PaySettings {
  const [settings, setSettings] = useState<PaySettings>({
    switchedOff: [],
    takesVouchers: true,
    needsProof: false,
  });
  useEffect(() => {
    let isShown = true;
    const read = async () => {
      const isOn = await Promise.all(PAY_TABS.map(({ id }) => isPayTabEnabled(id)));
      const { posDiscountsEnabled } = await getPosPromoGate();
      const needsProof = await getRequirePaymentProof();
      const switchedOff = PAY_TABS.filter((_, index) => !isOn[index]).map(({ id }) => id);
      if (isShown) setSettings({ switchedOff, takesVouchers: posDiscountsEnabled, needsProof });
    };
    read().catch(noteFailure("read how guests may pay"));
    return () => {
      isShown = false;
    };
  }, []);
  return settings;
}

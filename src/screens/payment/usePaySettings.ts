import { logAndReturn } from "../../base/failures";
import { PAY_TABS } from "../../shop/payment/tenderChoices";
import type { PaymentTab } from "../../shop/posConfig/posBehavior";
import {
  getPosPromoGate,
  getRequirePaymentProof,
  isPayTabEnabled,
} from "../../shop/posConfig/posSettings";
import { useRequest } from "../../ui/useRequest";

type PaySettings = {
  switchedOff: readonly PaymentTab[];
  takesVouchers: boolean;
  /** True if guests can't pay without a photo as proof. */
  needsProof: boolean;
};

const DEFAULT_SETTINGS: PaySettings = { switchedOff: [], takesVouchers: true, needsProof: false };

/**
 * The merchant's settings for payments. Default settings apply until they are read, and if they
 * can't be read.
 */
export function usePaySettings(): PaySettings {
  const [settings] = useRequest(loadOrDefault);
  return settings ?? DEFAULT_SETTINGS;
}

const loadOrDefault = () =>
  loadPaySettings().catch(logAndReturn("read the payment methods", DEFAULT_SETTINGS));

async function loadPaySettings(): Promise<PaySettings> {
  const areEnabled = await Promise.all(PAY_TABS.map(({ id }) => isPayTabEnabled(id)));
  const { posDiscountsEnabled } = await getPosPromoGate();
  const needsProof = await getRequirePaymentProof();
  const switchedOff = PAY_TABS.filter((_, index) => !areEnabled[index]).map(({ id }) => id);
  return { switchedOff, takesVouchers: posDiscountsEnabled, needsProof };
}

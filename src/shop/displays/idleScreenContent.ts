import { readMerchantSetting } from "../../base/db/merchantSettings";
import { loadPromotionSlides, type ShownPromotion } from "./shownPromotions";

type IdleScreenContent = { promotions: readonly ShownPromotion[]; wifi: string };

/**
 * Loads what a till's idle screen shows to guests: promotions and the name of the Wi-Fi network.
 */
export async function loadIdleScreenContent(): Promise<IdleScreenContent> {
  const wifi = await readMerchantSetting("Network", "WifiSsid");
  const promotions = await loadPromotionSlides().catch(() => []);
  return { promotions, wifi: (wifi?.value1 ?? "").trim() };
}

import { readMerchantSetting } from "../../base/db/merchantSettings";
import { loadPromotionSlides, type ShownPromotion } from "./shownPromotions";

type Showcase = { promotions: readonly ShownPromotion[]; wifi: string };

/** What the merchant has for guests who look at a till's idle screen. */
export async function loadShowcase(): Promise<Showcase> {
  const wifi = await readMerchantSetting("Network", "WifiSsid");
  const promotions = await loadPromotionSlides().catch(() => []);
  return { promotions, wifi: (wifi?.value1 ?? "").trim() };
}

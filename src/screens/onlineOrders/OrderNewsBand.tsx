import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { BellRing, WifiOff } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { useLang } from "../../ui/useLang";
import type { OrderNews } from "./useOnlineOrders";

type OrderNewsBandProps = {
  news: OrderNews | null;
  /** True if the backend can't be reached. The band then says so instead of showing the news. */
  isCutOff?: boolean;
  onRetry?: () => void;
};

/** Shows the latest news about online orders. */
export function OrderNewsBand({ news, isCutOff, onRetry }: OrderNewsBandProps) {
  const { t } = useLang();
  if (isCutOff) {
    return <NoticeBand icon={WifiOff} text={t("disp_offline_banner")} onPress={onRetry} />;
  }
  if (!news) return null;
  if ("refusedId" in news) {
    return <NoticeBand tone="red" text={news.message || t("qel_refused")} />;
  }
  if ("endedCode" in news) {
    return (
      <NoticeBand tone="red" text={fillPlaceholders(t("qel_ended"), { no: news.endedCode })} />
    );
  }
  const text = news.code ? `${t("qel_push_title")} ${news.code}` : t("qel_push_body");
  return <NoticeBand icon={BellRing} text={text} />;
}

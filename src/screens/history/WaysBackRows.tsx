import { View } from "react-native";
import type { TextKey } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import { sumOfBack, type WayBack, wayBackLabel } from "../../shop/voids/waysBack";
import { TotalRow } from "../../ui/TotalRow";
import { useLang } from "../../ui/useLang";

/**
 * Shows the refund and how it is paid out: what the cashier hands out, and what is refunded
 * automatically.
 */
export function WaysBackRows({ back }: { back: readonly WayBack[] }) {
  const { t } = useLang();
  return (
    <View>
      <TotalRow strong size={16} label={t("cx_back")} amount={sumOfBack(back)} />
      {back.map((way) => {
        const label = wayBackLabel(way, t);
        return <TotalRow isPart key={label} size={16} label={label} amount={way.amount} />;
      })}
    </View>
  );
}

/** The same refund as a text with several lines, for dialogs that only show text. */
export function waysBackText(back: readonly WayBack[], t: (key: TextKey) => string): string {
  const sum = `${t("cx_back")}: ${rp(sumOfBack(back))}`;
  return [sum, ...back.map((way) => `${wayBackLabel(way, t)}: ${rp(way.amount)}`)].join("\n");
}

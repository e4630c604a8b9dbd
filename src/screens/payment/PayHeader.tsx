import { fmtDateWithWeekday } from "../../base/time/format";
import { ConnectionBadge } from "../../ui/ConnectionBadge";
import { ScreenHeader } from "../../ui/ScreenHeader";
import { useIsWide } from "../../ui/theme";
import type { Connectivity } from "../../ui/useConnectivity";
import { useLang } from "../../ui/useLang";

type PayHeaderProps = { connectivity: Connectivity; onBack: () => void };

export function PayHeader({ connectivity, onBack }: PayHeaderProps) {
  const { t, lang } = useLang();
  const today = fmtDateWithWeekday(new Date(), lang);
  return (
    <ScreenHeader
      title={t("pay_title")}
      sub={useIsWide() ? today : undefined}
      onBack={onBack}
      right={<ConnectionBadge connectivity={connectivity} />}
    />
  );
}

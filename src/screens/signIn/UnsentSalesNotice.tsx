import { useEffect, useState } from "react";
import type { StyleProp, ViewStyle } from "react-native";
import { whenRestored } from "../../backend/outbox/outbox";
import { countUnsentSales } from "../../backend/outbox/unsentItems";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { onPushProgress } from "../../sync/push/push";
import { NoticeBand } from "../../ui/NoticeBand";
import { useLang } from "../../ui/useLang";

/**
 * Says how many sales are queued for the backend. They can be sent only after a sign-in with the
 * backend. Sales that the backend has refused don't count.
 */
export function UnsentSalesNotice({ style }: { style?: StyleProp<ViewStyle> }) {
  const { t } = useLang();
  const [count, setCount] = useState(0);
  useEffect(() => {
    const read = () => setCount(countUnsentSales());
    void whenRestored().then(read);
    return onPushProgress(read);
  }, []);
  if (count === 0) return null;
  return (
    <NoticeBand text={fillPlaceholders(t("login_waiting_sales"), { n: count })} style={style} />
  );
}
